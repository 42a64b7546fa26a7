import { msgSwitches, OWNER, same, STAFF, type AdminType, type Id, type PushPayload } from '@contract'
import { Links } from './core/links'
import { Logins } from './core/logins'
import { Time } from './core/time'
import { storesWith } from './rules/owners'
import { newWorld } from './seed'
import type { World } from './world'

export interface BackendOptions {
  /** The secret with which the app signs its requests. */
  secret: string
  time?: Time
  /** How many rooms each store has; without it, as many as in the standard world. */
  rooms?: number
}

/** One demo backend: its world, its clock, who is signed in and which phones are connected. Each test has its own. */
export class Backend {
  readonly secret: string
  readonly time: Time
  readonly world: World
  readonly logins: Logins
  /** Live links by store id. */
  readonly live = new Links()
  /** Phones at the push service by client id. */
  readonly phones = new Links()
  /** By phone number, the account that was used last. */
  readonly lastRole = new Map<string, { adminType: AdminType; id: Id }>()
  /** Client ids by staff member or owner. */
  readonly clientIds = new Map<string, string>()

  constructor(options: BackendOptions) {
    this.secret = options.secret
    this.time = options.time ?? new Time()
    this.world = newWorld(this.time, options)
    this.logins = new Logins(this.time)
  }

  /** Pushes a message to all phones of a person, whatever store they work in. Returns false if none is connected. */
  push(
    phone: string,
    title: string,
    content: string,
    payload: PushPayload,
    form: 'record' | 'text' = 'record',
  ): boolean {
    const inner = form === 'text' ? JSON.stringify(payload) : payload
    const { world } = this
    const accounts = [...world.staff.filter((staff) => world.storeOf(staff.storeId).isOpen), ...world.owners]
      .filter((person) => person.phone === phone)
      .filter((person) => person.msgSwitch !== msgSwitches.off)
    const ids = new Set(accounts.map((person) => this.clientIds.get(String(person.id))))
    ids.delete(undefined)
    return [...ids]
      .map((id) => this.phones.send(id!, { payload: { data: { title, content, payload: inner } } }))
      .includes(true)
  }

  /** True if this person may open a live link to the store: they are signed in, and the store is theirs. */
  mayListen(storeId: Id, staffId: Id): boolean {
    if (!this.world.stores.some(({ id, isOpen }) => isOpen && same(id, storeId))) return false
    const staff = this.world.staff.find((person) => same(person.id, staffId))
    if (staff) return same(staff.storeId, storeId) && this.logins.holds(STAFF, staffId)
    const owner = this.world.owners.find((person) => same(person.id, staffId))
    const stores = owner ? storesWith(this.world, owner) : []
    return stores.some(({ id }) => same(id, storeId)) && this.logins.holds(OWNER, staffId)
  }
}
