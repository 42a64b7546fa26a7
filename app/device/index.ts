import { shallowRef } from 'vue'

/** A notice in the phone's notification area. */
export interface Notice {
  title: string
  content: string
  payload: unknown
}

interface SystemInfo {
  deviceId: string
  model: string
  brand: string
  platform: string
  version: string
}

/** A point on earth, in degrees. */
export interface Position {
  latitude: number
  longitude: number
}

/** A Wi-Fi network: its name, and the address of its access point as the phone writes it. */
export interface Network {
  SSID: string
  BSSID: string
}

/** What a chat shows of an invitation or the like: a card that opens a mini-program, or a link if there is none. */
export interface ShareCard {
  title: string
  picture: string
  miniProgram: { id: string; path: string }
  link: string
}

/** The progress of an app package's download. */
export type DownloadState = 'started' | 'connected' | { received: number; total: number }

/**
 * Everything that the app needs of the phone. What a phone lacks behaves as if the user had denied the permission: it
 * rejects or does nothing. There is one implementation for the browser and one for the phone; tests use their own.
 */
export interface Device {
  systemInfo(): Promise<SystemInfo>
  push: {
    /** This phone's id at the push service; empty if it has none. */
    clientId(): Promise<string>
    onReceive(listener: (message: unknown) => void): void
  }
  notices: {
    allowed(): Promise<boolean>
    openSettings(): void
    show(notice: Notice): void
    /** The user tapped a notice. */
    onTap(listener: (notice: Notice) => void): void
    clear(): void
  }
  packages: {
    /** Downloads an app package and returns where the file lies. */
    download(address: string, onState: (state: DownloadState) => void): Promise<string>
    /** Opens a downloaded package with the phone's installer, which checks its signature. */
    install(file: string): Promise<void>
  }
  /** Locates the phone once, precisely, in WGS-84. */
  position(): Promise<Position>
  wifi: {
    /** The network that the phone is connected to. */
    connected(): Promise<Network>
    /** Looks for networks in reach, and calls the listener with each list found. Returns a function that stops it. */
    scan(listener: (networks: Network[]) => void): () => void
  }
  /** Reads a barcode or a QR code with the camera. Returns `undefined` if the user cancels. */
  scan(): Promise<string | undefined>
  /** Opens an address outside of this app: in a browser, or in the app that it belongs to. */
  openOutside(address: string): void
  /** Opens the phone's dialler with this number. */
  call(number: string): void
  /** Opens a company's customer service in the chat app. */
  openChat(service: { corpId: string; url: string }): Promise<void>
  /**
   * Lets the user send a card to somebody. `done` also if the user cancels; `copied` if only the link could be
   * copied, for the user to paste; `unavailable` if neither works.
   */
  share(card: ShareCard): Promise<'done' | 'copied' | 'unavailable'>
  /** Files that the app has stored and can load again. Neither the login nor the user's settings are among them. */
  cache: {
    clear(): Promise<void>
    /** In bytes. */
    size(): Promise<number>
  }
  setBadge(count: number): void
  keepScreenOn(on: boolean): void
  lockPortrait(): void
  closeSplash(): void
  /** Plays a clip; resolves at its end, rejects if it can't be loaded or played. */
  play(address: string): Promise<void>
  /**
   * Calls the listener when the phone wakes up, the app returns to the front, or the network is back. Returns a
   * function that ends this.
   */
  onWake(listener: () => void): () => void
}

const current = shallowRef<Device>()

export function installDevice(form: Device) {
  current.value = form
}

export function device(): Device {
  if (!current.value) throw new Error('no device installed')
  return current.value
}
