import { same, type Id, type ScanPay } from '@contract'
import { shallowRef } from 'vue'
import { readStored, writeStored } from '@/common/storage'

/** An amount that a guest was asked to pay. */
interface Asked {
  storeId?: Id
  /** What the amount pays for: see `Payable.scanKeys`. */
  keys: string[]
  cents: number
}

/** A scanned payment that isn't part of an accepted checkout or sale yet. */
export interface KeptScan extends Asked, ScanPay {
  /**
   * `refused`: the payment service reported a failure, perhaps its own. `replaced`: the guest didn't pay in time, and
   * has paid with another code since.
   */
  state: 'open' | 'paid' | 'refused' | 'replaced'
  /** It was sent with an order whose reply got lost, so that order may have used it up. */
  sent?: boolean
}

/**
 * A payment code that was sent to the backend without a reply so far. The code itself is the guest's secret, so it
 * isn't stored.
 */
export interface Charge extends Asked {
  sentAt: number
}

/** Records in the phone's storage: they survive the page, the login and the app. */
function keptUnder<T extends Asked>(storageKey: string, idOf: (one: T) => Id) {
  /**
   * Makes computed values update. The records themselves are read from the storage each time, because another window
   * may have changed them.
   */
  const changes = shallowRef(0)
  const all = () => readStored<T[]>(storageKey) ?? []
  const others = (record: T) => all().filter((one) => idOf(one) !== idOf(record))

  function store(records: T[]) {
    writeStored(storageKey, records.length ? records : undefined)
    changes.value++
  }

  return {
    /** The records of a store that pay for at least one of these keys. */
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
