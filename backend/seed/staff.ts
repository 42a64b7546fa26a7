/*
 * Fills a store with a manager, waiters, a cashier and technicians, whose number grows with the
 * rooms. Everybody goes through `add`, which sets defaults and lets the caller's fields override
 * them. People listed in `people` take phone and name from there, while the others get a generated
 * name and a phone made from their card number.
 */
import { sexes, staffTypes, workStates } from '@contract'
import { changingPlans, settling } from '../rules/bills'
import type { Staff } from '../world'
import { people } from './people'
import { block, blocksOf, type SeedContext } from './context'

const surnames = '林陈周赵吴郑王李张刘孙徐何高罗梁宋唐许韩'
/** By sex, see `sexes`. */
const givenNames = [
  ['敏', '云', '佳', '婷', '芳', '琳', '丽', '艳', '娜', '霞', '燕', '小雪'],
  ['晨', '伟', '磊', '强', '洋', '杰', '涛', '军'],
]

/** Most technicians have a picture. */
const portraitOf = ({ sex }: Pick<Staff, 'sex'>) =>
  sex === sexes.male ? '/media/man.svg' : '/media/portrait.svg'

export function seedStaff({ world, time, store: { id: storeId }, random, rooms }: SeedContext) {
  const technicians = blocksOf(rooms) * block.technicians
  const tomorrow = time.day().add(1, 'day').hour(14).startOf('hour').valueOf()
  const base = storeId * 1000
  // The id counts the staff the store already has, so the order of the calls decides it: the first
  // person of store 11 gets 11001. Card 01 there gets the phone 13900011001.
  const add = (staff: Partial<Staff> & Pick<Staff, 'cardNo' | 'name' | 'staffType' | 'deptName'>) =>
    world.staff.push({
      id: base + world.staff.filter((one) => one.storeId === storeId).length + 1,
      storeId,
      phone: `139${String(base + Number(staff.cardNo)).padStart(8, '0')}`,
      sex: sexes.female,
      entryTime: `202${random.int(0, 5)}-0${random.int(1, 9)}-1${random.int(0, 9)}`,
      salary: 3000 + random.int(0, 20) * 100,
      msgSwitch: 0,
      rights: 'technician',
      workStatus: workStates.onDuty,
      shift: '中班',
      ...staff,
    })
  // Uses no random numbers, so two calls with one number describe the same person; the
  // technicians' portraits rely on that. Steps of 7 through 20 surnames repeat none within 20
  // numbers in a row. Number 1 in store 11 has index 18, which is 许.
  const person = (i: number) => {
    const sex = i % 4 === 1 ? sexes.male : sexes.female
    const names = givenNames[sex]!
    const given = names[(i * 3 + storeId + Math.floor(i / surnames.length)) % names.length]!
    return { sex, name: surnames[(i * 7 + storeId) % surnames.length]! + given }
  }

  add({
    cardNo: '901',
    staffType: staffTypes.manager,
    deptName: '前厅部',
    rights: 'all',
    ...phoneAndName('all'),
  })
  // `seedStock` finds the waiter `none` by phone to order a stock taking in the first store, so
  // this has to run before it.
  if (storeId === 11) {
    add({
      cardNo: '902',
      staffType: staffTypes.waiter,
      deptName: '服务部',
      rights: 'none',
      sex: sexes.male,
      ...phoneAndName('none'),
    })
    add({
      cardNo: '903',
      staffType: staffTypes.manager,
      deptName: '前厅部',
      rights: 'all',
      ...phoneAndName('both'),
    })
  }
  add({ cardNo: '911', staffType: staffTypes.waiter, deptName: '服务部', ...person(40) })
  add({ cardNo: '912', staffType: staffTypes.cashier, deptName: '收银部', ...person(41) })
  // Keyed by the place within a block, so the pattern repeats in each block. `servedBefore` picks
  // its performers only among those on leave, and takes the last instead of the first when it
  // needs another one.
  const duty: Record<number, Partial<Staff>> = {
    17: { workStatus: workStates.overtime },
    19: { workStatus: workStates.onBreak },
    20: { workStatus: workStates.offDuty },
    21: { workStatus: workStates.onLeave, workStatusType: 1, leaveUntil: tomorrow },
    22: { workStatus: workStates.onLeave, workStatusType: 2, leaveUntil: tomorrow },
  }
  for (let number = 1; number <= technicians; number++) {
    const own = storeId === 11 && number === 8
    // Later spreads win: a known phone and name replace the generated ones, and the duty replaces
    // the default status. Spreading `false` or 0 adds nothing, so every fourth technician has no
    // portrait.
    add({
      cardNo: String(number).padStart(2, '0'),
      staffType: staffTypes.technician,
      deptName: '技师部',
      ...person(number),
      shift: number % 2 ? '中班' : '晚班',
      ...(own && phoneAndName('technician')),
      ...(number % 4 && { portrait: portraitOf(person(number)) }),
      grade: ['高级技师', '中级技师', '初级技师'][number % 3],
      ...duty[((number - 1) % block.technicians) + 1],
    })
  }
  add({
    cardNo: '913',
    staffType: staffTypes.waiter,
    deptName: '服务部',
    rights: 'all',
    withheld: [...settling, changingPlans],
    ...phoneAndName('noTill'),
  })
}

function phoneAndName(who: keyof typeof people) {
  const { phone, name } = people[who]
  return { phone, name }
}
