/*
 * Fills the message boxes of a store's people: daily reports for owners, clock reminders for staff
 * and a notice for approvers. Each message goes through one helper that adds the id, the person
 * and the store. Staff, rooms and approvals must exist before this runs, because they decide who
 * is told and what.
 */
import { messageModules, officeCodes, storeEvents } from '@contract'
import dayjs from 'dayjs'
import { dateOf, MINUTE } from '../core/time'
import { businessDay } from '../ledger/period'
import { ofStore, type Message } from '../world'
import { isTechnician } from '../world/derive'
import { approversOf, ownersOf } from './approvals'
import { people } from './people'
import type { SeedContext } from './context'

const REPORTED_DAYS = 10
const URGED = 30

/** Gives owners the daily reports of the last days, and staff their reminders. Requests create their own messages. */
export function seedMessages({ world, time, store, random }: SeedContext) {
  const tell = (personId: number, message: Omit<Message, 'id' | 'personId' | 'storeId'>) =>
    world.messages.push({ id: world.newId(), personId, storeId: store.id, ...message })

  const today = dayjs(businessDay(time.now(), store.setTime).from)
  for (const owner of ownersOf(world, store))
    for (let ago = 1; ago <= REPORTED_DAYS; ago++) {
      // A day's report arrives when the next business day starts: the one for yesterday comes at
      // the start of today and is the only unread one.
      const businessDate = dateOf(today.subtract(ago, 'day'))
      tell(owner.id, {
        module: messageModules.dailyReport,
        dataCode: String(officeCodes.dailyReport),
        businessDate,
        title: '营业日报',
        content: `${store.name} ${businessDate}`,
        at: today.subtract(ago - 1, 'day').valueOf(),
        read: ago > 1,
      })
    }

  const staff = ofStore(world.staff, store)
  const technicians = staff.filter(isTechnician)
  const told = staff.filter(({ phone }) => phone === people.all.phone || phone === people.both.phone)
  for (let i = 0; i < URGED; i++) {
    // Steps of seven spread the reminders over the staff: with ten technicians, the first three
    // are at 0, 7 and 4.
    const technician = technicians[(i * 7) % technicians.length]!
    const room = random.pick(ofStore(world.rooms, store))
    // Times run backwards from midnight in steps of 23 minutes: 23:53, 23:30 and so on. The three
    // latest are unread.
    const reminder = {
      module: messageModules.urge,
      dataCode: String(storeEvents.clockOver),
      title: '催钟提醒',
      read: i > 2,
      content: `${room.code}房间 ${technician.cardNo}号技师的服务还有${random.pick([5, 10])}分钟到钟`,
      at: today.startOf('day').valueOf() - (i * 23 + 7) * MINUTE,
    }
    for (const { id } of [...told, technician]) tell(id, reminder)
  }

  // Without approvals in this store, the notice would point to nothing.
  if (!ofStore(world.approvals, store).length) return
  for (const personId of approversOf(world, store))
    tell(personId, {
      module: messageModules.approval,
      dataCode: String(officeCodes.toDos),
      title: '待办提醒',
      read: false,
      content: `【${store.name}】还有申请等待您审批`,
      at: time.now() - 5 * MINUTE,
    })
}
