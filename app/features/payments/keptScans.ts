import { same, type Id, type ScanPay } from '@contract'
import { shallowRef } from 'vue'
import { readStored, writeStored } from '@/common/storage'

/** Money that a guest was asked for. */
interface Asked {
  storeId?: Id
  /** What it pays for. */
  keys: string[]
  cents: number
}

/** A scanned payment that no accepted checkout or sale has taken yet. */
export interface KeptScan extends Asked, ScanPay {
  /** `refused`: it seems to have failed. `replaced`: it wasn't paid in time, and the guest has paid with another code. */
  state: 'open' | 'paid' | 'refused' | 'replaced'
  /** It went with an order that may have arrived. */
  sent?: boolean
}

/** A code that was sent, and has had no answer so far. The code itself is the guest's secret, and isn't stored. */
export interface Charge extends Asked {
  sentAt: number
}

/** Records that outlast the page, the login and the app. */
function keptUnder<T extends Asked>(storageKey: string, idOf: (one: T) => Id) {
  /** Counts the changes. The records themselves are read anew each time: another window may have written some. */
  const changes = shallowRef(0)
  const all = () => readStored<T[]>(storageKey) ?? []
  const others = (record: T) => all().filter((one) => idOf(one) !== idOf(record))

  function store(records: T[]) {
    writeStored(storageKey, records.length ? records : undefined)
    changes.value++
  }

  return {
    /** Those of a store that pay for any of these things. */
    payingFor(storeId: Id | undefined, keys: string[]) {
      void changes.value
      const isHere = (one: T) => one.storeId === storeId || same(one.storeId, storeId)
      return all().filter((one) => isHere(one) && paysForAny(one, keys))
    },
    keep: (record: T) => store([...others(record), record]),
    forget: (record: T) => store(others(record)),
  }
}

export const paysForAny = (asked: Asked, keys: string[]) => asked.keys.some((key) => keys.includes(key))

export const scans = keptUnder<KeptScan>('scanPayments', (scan) => scan.terminal_trace)
export const charges = keptUnder<Charge>('scanCharges', (charge) => charge.sentAt)
