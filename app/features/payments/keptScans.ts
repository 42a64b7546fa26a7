import { same, type Id, type ScanPay } from '@contract'
import { shallowRef } from 'vue'
import { readStored, writeStored } from '@/common/storage'

/** A scanned payment that no accepted checkout or sale has taken yet. */
export interface KeptScan extends ScanPay {
  storeId?: Id
  /** What it pays for. */
  keys: string[]
  cents: number
  /** `replaced`: it stayed open, and the guest has paid with another code. */
  state: 'open' | 'paid' | 'replaced'
}

const STORAGE = 'scanPayments'
/** Counts the changes. The records themselves are read anew each time: another window may have written some. */
const changes = shallowRef(0)
const all = () => readStored<KeptScan[]>(STORAGE) ?? []

function store(scans: KeptScan[]) {
  writeStored(STORAGE, scans.length ? scans : undefined)
  changes.value++
}
const others = (scan: KeptScan) => all().filter((one) => one.terminal_trace !== scan.terminal_trace)

/** Those of a store that pay for any of these things. They outlast the page, the login and the app. */
export function keptScans(storeId: Id | undefined, keys: string[]) {
  void changes.value
  const isHere = (scan: KeptScan) => scan.storeId === storeId || same(scan.storeId, storeId)
  return all().filter((scan) => isHere(scan) && scan.keys.some((key) => keys.includes(key)))
}

export const keepScan = (scan: KeptScan) => store([...others(scan), scan])
export const forgetScan = (scan: KeptScan) => store(others(scan))
