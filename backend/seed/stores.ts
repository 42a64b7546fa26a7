import type { StoreSettings } from '@contract'
import { randomFrom } from '../core/random'
import { MINUTE, type Time } from '../core/time'
import type { Staff, Store, World } from '../world'
import { isTechnician, isWorking } from '../world/derive'
import { blocksOf, liveThrough, TECHNICIANS } from './evening'
import { seedExpected } from './guests'
import { people } from './people'

const surnames = '林陈周赵吴郑王李张刘孙徐何高罗梁宋唐许韩'
/** By sex: "0" female. */
const givenNames = [
  ['敏', '云', '佳', '婷', '芳', '琳', '丽', '艳', '娜', '霞', '燕', '小雪'],
  ['晨', '伟', '磊', '强', '洋', '杰', '涛', '军'],
]

const settings = (storeModel: number): StoreSettings => ({
  storeModel,
  showRoomType: storeModel === 1 ? '1' : '2',
  isPunch: 1,
  isSignin: 1,
  isPunchByPhone: 1,
  isConsumeSms: 0,
  isTuanRepair: 1,
  isCallShow: 1,
  isCallTwinkle: 1,
  callTwinkleSelect: 0,
  staffShowNameOrCode: 0,
  staffClockIsChangeItem: 1,
  clockSetting: { isRecharge: 1, phoneEncryption: '5', isShowPeopleNum: '1', isShowMoney: '1' },
})

/** One company with a hand-tag store, a room store and a room-card store, as they stand at this moment. */
export function seedStores(world: World, time: Time, { rooms = 24 }) {
  world.companies.push({ id: 1, name: '云溪足道', roomFlow: 1, handFlow: 1 })
  const stores: Pick<Store, 'id' | 'name' | 'address' | 'tel' | 'setTime' | 'storeModel'>[] = [
    {
      id: 11,
      name: '云溪足道·滨江店',
      address: '滨江大道 18 号',
      tel: '0571-88000011',
      setTime: '06:00',
      storeModel: 0,
    },
    {
      id: 12,
      name: '云溪足道·湖畔店',
      address: '湖畔路 6 号',
      tel: '0571-88000012',
      setTime: '08:00:00',
      storeModel: 1,
    },
    {
      id: 13,
      name: '云溪足道·城西店',
      address: '文一西路 200 号',
      tel: '0571-88000013',
      setTime: '00:00',
      storeModel: 2,
    },
  ]
  for (const store of stores) {
    world.stores.push({
      ...store,
      companyId: 1,
      mainPicture: null,
      bellsType: store.storeModel === 1 ? 1 : 0,
      settings: settings(store.storeModel),
    })
    seedStaff(world, time, store.id, blocksOf(rooms) * TECHNICIANS)
    seedRooms(world, time, store.id, rooms)
    seedService(world, store.id)
    liveThrough(world, time.now(), world.storeOf(store.id))
    seedExpected(world, time, store.id)
  }
  const owner = { companyId: 1, storeIds: [11, 12, 13], defaultStore: 11, msgSwitch: 0 }
  const reportFormType = Array.from({ length: 23 }, (_, i) => i + 2).join(',')
  world.owners.push(
    { id: 901, phone: people.owner.phone, name: people.owner.name, reportFormType, ...owner },
    { id: 902, phone: people.both.phone, name: people.both.name, reportFormType, ...owner },
  )
}

function seedStaff(world: World, time: Time, storeId: number, technicians: number) {
  const random = randomFrom(storeId)
  const tomorrow = time.day().add(1, 'day').hour(14).startOf('hour').valueOf()
  const base = storeId * 1000
  const add = (staff: Partial<Staff> & Pick<Staff, 'cardNo' | 'name' | 'staffType' | 'deptName'>) =>
    world.staff.push({
      id: base + world.staff.filter((one) => one.storeId === storeId).length + 1,
      storeId,
      phone: `139${String(base + Number(staff.cardNo)).padStart(8, '0')}`,
      sex: '0',
      entryTime: `202${random.int(0, 5)}-0${random.int(1, 9)}-1${random.int(0, 9)}`,
      salary: 3000 + random.int(0, 20) * 100,
      msgSwitch: 0,
      rights: 'technician',
      workStatus: 1,
      shift: '中班',
      ...staff,
    })
  const person = (i: number) => {
    const sex = i % 4 === 1 ? 1 : 0
    const names = givenNames[sex]!
    const given = names[(i * 3 + storeId + Math.floor(i / surnames.length)) % names.length]!
    return { sex: String(sex), name: surnames[(i * 7 + storeId) % surnames.length]! + given }
  }

  add({ cardNo: '901', staffType: '1', deptName: '前厅部', rights: 'all', ...phoneAndName('all') })
  if (storeId === 11) {
    add({
      cardNo: '902',
      staffType: '3',
      deptName: '服务部',
      rights: 'none',
      sex: '1',
      ...phoneAndName('none'),
    })
    add({ cardNo: '903', staffType: '1', deptName: '前厅部', rights: 'all', ...phoneAndName('both') })
  }
  add({ cardNo: '911', staffType: '3', deptName: '服务部', ...person(40) })
  add({ cardNo: '912', staffType: '4', deptName: '收银部', ...person(41) })
  const duty: Record<number, Partial<Staff>> = {
    17: { workStatus: 3 },
    19: { workStatus: 5 },
    20: { workStatus: 2 },
    21: { workStatus: 4, workStatusType: 1, leaveUntil: tomorrow },
    22: { workStatus: 4, workStatusType: 2, leaveUntil: tomorrow },
  }
  for (let number = 1; number <= technicians; number++) {
    const own = storeId === 11 && number === 8
    add({
      cardNo: String(number).padStart(2, '0'),
      staffType: '2',
      deptName: '技师部',
      ...person(number),
      shift: number % 2 ? '中班' : '晚班',
      ...(own && phoneAndName('technician')),
      grade: ['高级技师', '中级技师', '初级技师'][number % 3],
      ...duty[((number - 1) % TECHNICIANS) + 1],
    })
  }
}

function phoneAndName(who: keyof typeof people) {
  const { phone, name } = people[who]
  return { phone, name }
}

function seedRooms(world: World, time: Time, storeId: number, count: number) {
  const random = randomFrom(storeId + 1)
  const typeNames = ['单人间', '双人间', '三人间', '贵宾间']
  typeNames.forEach((name, i) => world.roomTypes.push({ id: storeId * 100 + i + 1, storeId, name }))
  ;['东区', '西区'].forEach((name, i) => world.roomAreas.push({ id: storeId * 100 + 51 + i, storeId, name }))
  const perFloor = Math.max(12, Math.ceil(count / 4))
  for (let i = 0; i < count; i++) {
    const floor = 8 + Math.floor(i / perFloor)
    const code = `${floor}${String((i % perFloor) + 1).padStart(2, '0')}`
    const kind = i % typeNames.length
    world.rooms.push({
      id: storeId * 1000 + i + 1,
      storeId,
      code,
      name: `${random.pick(['听', '望', '云', '松', '竹', '梅', '兰', '溪'])}${random.pick(['雨', '月', '风', '涛', '影', '香', '泉', '山'])}${code}`,
      typeId: storeId * 100 + kind + 1,
      areaId: storeId * 100 + 51 + (i % 2),
      floor: String(floor),
      beds: [1, 2, 3, 4][kind]!,
      status: 0,
      since: time.now() - random.int(5, 240) * MINUTE,
      guests: 0,
      remark: '',
      cards: [],
    })
  }
  for (let i = 0; i < 60 * blocksOf(count); i++)
    world.handTags.push({
      id: storeId * 1000 + 501 + i,
      storeId,
      code: `${String.fromCharCode(65 + Math.floor(i / 30))}${String((i % 30) + 1).padStart(2, '0')}`,
      status: 0,
      remark: '',
    })
}

/** Services and the rotation queues. */
function seedService(world: World, storeId: number) {
  const id = (i: number) => storeId * 1000 + i
  ;['足疗', 'SPA', '采耳修脚'].forEach((name, i) =>
    world.itemTypes.push({ id: id(700 + i + 1), storeId, name }),
  )
  const items: [name: string, kind: number, price: number, minutes: number, small?: true][] = [
    ['经典足疗', 1, 198, 60],
    ['草本足疗', 1, 258, 80],
    ['中式推拿', 1, 228, 60],
    ['精油SPA', 2, 398, 90],
    ['热石SPA', 2, 498, 100],
    ['采耳', 3, 88, 30, true],
    ['修脚', 3, 98, 30, true],
  ]
  items.forEach(([name, kind, price, minutes, small = false], i) =>
    world.items.push({
      id: id(800 + i + 1),
      storeId,
      code: `X${String(i + 1).padStart(2, '0')}`,
      name,
      typeId: id(700 + kind),
      price,
      minutes,
      plusPrice: Math.round(price * 0.6),
      plusMinutes: Math.round(minutes / 2),
      small,
    }),
  )
  const technicians = world.staff.filter((staff) => staff.storeId === storeId && isTechnician(staff))
  const groups: [string, number[], (at: number) => boolean][] = [
    ['足疗组', [1, 2, 3], () => true],
    ['SPA组', [4, 5], (at) => at % 2 === 0],
    ['采耳组', [6, 7], (at) => at % 4 === 1],
  ]
  groups.forEach(([name, kinds, member], i) =>
    world.queueGroups.push({
      id: id(900 + i + 1),
      storeId,
      name,
      itemIds: kinds.map((kind) => id(800 + kind)),
      seats: technicians.filter((_, at) => member(at)).map((staff) => staff.id),
    }),
  )
  for (const staff of technicians)
    world.turns.push({
      staffId: staff.id,
      inRotation: isWorking(staff),
      awayFrom: [],
      passed: 0,
    })
}
