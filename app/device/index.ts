import { shallowRef } from 'vue'

/** A notice in the phone's notification area. */
export interface Notice {
  title: string
  content: string
  payload: unknown
}

export interface SystemInfo {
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

/** An invitation or the like, as a chat shows it: a card that opens a mini-program, or the link where there is none. */
export interface ShareCard {
  title: string
  picture: string
  miniProgram: { id: string; path: string }
  link: string
}

/** How far the download of an app package has come. */
export type DownloadState = 'started' | 'connected' | { received: number; total: number }

/**
 * The phone, as far as the app uses it. A facility that isn't there rejects or does nothing, as a phone without the
 * permission would. One form for the browser, one for the phone; tests put their own in its place.
 */
export interface Device {
  systemInfo(): Promise<SystemInfo>
  push: {
    /** This phone's address at the push service; empty when it has none. */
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
    /** Fetches an app package; answers with the place where it lies. */
    download(address: string, onState: (state: DownloadState) => void): Promise<string>
    /** Hands a fetched package to the phone's installer, which checks its signature. */
    install(file: string): Promise<void>
  }
  /** One exact fix of where the phone is, in WGS-84. */
  position(): Promise<Position>
  wifi: {
    /** The network that the phone is connected to. */
    connected(): Promise<Network>
    /** Looks for networks in reach and reports every list that it finds. Returns the undo. */
    scan(listener: (networks: Network[]) => void): () => void
  }
  /** Reads a barcode or a QR code with the camera; nothing when the user gives up. */
  scan(): Promise<string | undefined>
  /** Opens an address outside of the app: in a browser, or in the app that it belongs to. */
  openOutside(address: string): void
  /** Hands a number to the phone's dialler. */
  call(number: string): void
  /** Opens a company's customer service in the chat app. */
  openChat(service: { corpId: string; url: string }): Promise<void>
  /**
   * Lets the user send a card to somebody. `copied`: they have the link to paste it themselves; `unavailable`: nothing here
   * can take it. Whoever gives up is done, too.
   */
  share(card: ShareCard): Promise<'done' | 'copied' | 'unavailable'>
  /** What the app has put aside and can fetch again. The login and the user's settings are no part of it. */
  cache: {
    clear(): Promise<void>
    /** In bytes. */
    size(): Promise<number>
  }
  setBadge(count: number): void
  keepScreenOn(on: boolean): void
  lockPortrait(): void
  closeSplash(): void
  /** Plays a clip to its end; rejects when it can't be loaded or played. */
  play(address: string): Promise<void>
  /** The phone woke up, the app came back to the front, or the network returned. Returns the undo. */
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
