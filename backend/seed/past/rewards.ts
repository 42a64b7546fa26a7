import { MINUTE } from '../../core/time'
import type { Task } from '../../ledger/records'
import { ofStore } from '../../world'
import { people } from '../people'
import { timesADay, type Chapter } from './days'

type Occasion = Pick<Task, 'kind' | 'category' | 'name' | 'money' | 'remark'>

const rewarded: Occasion[] = [
  { kind: 'reward', category: '服务', name: '顾客表扬', money: 50, remark: '顾客点名表扬，服务周到' },
  { kind: 'reward', category: '考勤', name: '全勤奖', money: 100, remark: '连续四周全勤' },
  { kind: 'reward', category: '服务', name: '拾金不昧', money: 30, remark: '捡到顾客手机并及时归还' },
]
const fined: Occasion[] = [
  { kind: 'punishment', category: '考勤', name: '迟到', money: 20, remark: '迟到15分钟' },
  { kind: 'punishment', category: '仪容', name: '未戴工牌', money: 10, remark: '上岗未佩戴工牌' },
]

/** By how many days ago: the rewards and fines of the demo's own accounts. */
const lately: Record<number, Occasion[]> = {
  1: [rewarded[0]!, fined[1]!],
  2: [fined[0]!],
  3: [rewarded[1]!],
}
const AFTERNOON = 16 * 60 * MINUTE

/** Now and then somebody is rewarded or fined. */
export const rewards: Chapter = ({ world, store, books, newId, sellers }) => {
  const phones: string[] = [people.all.phone, people.technician.phone]
  const known = ofStore(world.staff, store).filter(({ phone }) => phones.includes(phone))
  const enter = (occasion: Occasion, staffId: number, doneAt: number) =>
    books.enter('tasks', { ...occasion, id: newId(), staffId, doneAt })

  return (day) => [
    ...[rewarded, fined].flatMap((occasions) =>
      timesADay(day, day.random.chance(0.1) ? 1 : 0, (random, at) =>
        enter(random.pick(occasions), random.pick(sellers), at),
      ),
    ),
    ...(lately[day.ago] ?? []).flatMap((occasion) => {
      const at = day.midnight + AFTERNOON
      return known.map(({ id }) => ({ at, write: () => enter(occasion, id, at) }))
    }),
  ]
}
