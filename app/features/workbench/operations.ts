import { errCodes } from '@contract'
import {
  PhBed,
  PhBellRinging,
  PhBrandy,
  PhBroadcast,
  PhBroom,
  PhCalendarCheck,
  PhCalendarDots,
  PhCalendarStar,
  PhCallBell,
  PhCards,
  PhCashRegister,
  PhChartBar,
  PhClockUser,
  PhCoins,
  PhCreditCard,
  PhDoorOpen,
  PhGearSix,
  PhHandArrowDown,
  PhHandArrowUp,
  PhHandCoins,
  PhHourglass,
  PhIdentificationCard,
  PhKey,
  PhLink,
  PhMapPin,
  PhNotebook,
  PhSealPercent,
  PhShoppingBag,
  PhShoppingCart,
  PhSignOut,
  PhTable,
  PhTag,
  PhUserCheck,
  PhUserPlus,
  PhUserSwitch,
  PhUsersThree,
  PhWallet,
  PhWine,
} from '@phosphor-icons/vue'
import type { Component } from 'vue'
import { sendPost } from '@/common/request'
import { writeStored } from '@/common/storage'
import { msg, openPage, showModal, type Route } from '@/frame'
import type { ParamsArg } from '@/frame/stack'
import { useStoreSettings } from '@/store/settings'

export type Tone = 'brand' | 'good' | 'warn' | 'bad' | 'violet'

export interface Operation {
  icon: Component
  tone: Tone
  /** What a tap does; `say` is told of a success that shows nowhere else. */
  open: (say?: (text: string) => void) => unknown
}

const to =
  <K extends Route>(route: K, ...params: ParamsArg<K>) =>
  () =>
    openPage(route, ...params)
const forRoom = (type: string) => to('pages/searchHouse/index', { type })
const forHand = (type: string) => to('pages/searchHand/index', { type })

async function testRooms(say?: (text: string) => void) {
  if (!(await showModal({ title: '提示', content: '是否确定给所有房间发送测试消息？' }))) return
  const reply = await sendPost('/api/staffAppletUser/sendRemind', { ids: '' }, 'JSON').catch(() => undefined)
  if (reply?.errCode === errCodes.success) say?.('提醒成功！')
}

function punch() {
  if (useStoreSettings().canPunchByPhone) return openPage('pages/quickItem/signIn/signIn')
  msg('门店未开启手机打卡，不能使用打卡功能!')
}

function recharge() {
  // The member pages offer to recharge from here on.
  writeStored('rechargeCard', 1)
  return openPage('pages/storeOperations/rechargeCard')
}

const roomCheckout: Operation = { icon: PhWallet, tone: 'bad', open: forRoom('jz') }
const roomConsumption: Operation = { icon: PhShoppingCart, tone: 'warn', open: forRoom('xzxf') }

/** Every operation that can stand on the workbench, by its label. */
const table: Record<string, Operation> = {
  房态技师: { icon: PhBed, tone: 'brand', open: to('pages/quickItem/roomTech/index') },
  开房: { icon: PhKey, tone: 'good', open: forRoom('kf') },
  调派: { icon: PhUserSwitch, tone: 'brand', open: forRoom('dp') },
  房间消费: roomConsumption,
  新增消费: roomConsumption,
  房间结账: roomCheckout,
  结账: roomCheckout,
  退房: { icon: PhSignOut, tone: 'violet', open: forRoom('tf') },
  新增呼叫: { icon: PhBellRinging, tone: 'bad', open: forRoom('xzhj') },
  呼叫服务员: { icon: PhCallBell, tone: 'brand', open: forRoom('hjfw') },
  绑定会员: { icon: PhUserPlus, tone: 'good', open: forRoom('bdhy') },
  打扫房间: { icon: PhBroom, tone: 'good', open: to('pages/storeOperations/cleanRoom') },
  房扫提成: { icon: PhSealPercent, tone: 'warn', open: to('pages/storeOperations/roomCommission') },
  房间联房: { icon: PhLink, tone: 'violet', open: to('pages/storeOperations/unitedRoom') },
  房间预离: { icon: PhDoorOpen, tone: 'warn', open: to('pages/departure/room/index') },
  房间测试: { icon: PhBroadcast, tone: 'violet', open: testRooms },

  手牌管理: {
    icon: PhTag,
    tone: 'violet',
    open: to('pages/storeOperations/handManagement', { from: 'staff' }),
  },
  发牌: { icon: PhHandArrowUp, tone: 'good', open: forHand('spfp') },
  手牌消费: { icon: PhShoppingBag, tone: 'warn', open: forHand('spxz') },
  手牌结账: { icon: PhCashRegister, tone: 'bad', open: forHand('spjz') },
  退牌: { icon: PhHandArrowDown, tone: 'brand', open: forHand('sptp') },
  手牌联牌: { icon: PhCards, tone: 'violet', open: to('pages/storeOperations/unitedHand') },

  会员查询: { icon: PhIdentificationCard, tone: 'brand', open: to('pages/storeOperations/memberQuery') },
  办卡: { icon: PhCreditCard, tone: 'good', open: to('pages/storeOperations/createdCardIndex') },
  充值: { icon: PhCoins, tone: 'warn', open: recharge },
  存酒: { icon: PhWine, tone: 'violet', open: to('pages/wine/selectWineVip', { wineType: 1 }) },
  取酒: { icon: PhBrandy, tone: 'bad', open: to('pages/wine/selectWineVip', { wineType: 2 }) },
  存取酒明细: { icon: PhNotebook, tone: 'violet', open: to('pages/wine/wineDetailList') },

  预约登记: {
    icon: PhCalendarCheck,
    tone: 'brand',
    open: to('pages/storeOperations/register', { type: 1 }),
  },
  预约信息: { icon: PhCalendarDots, tone: 'good', open: to('pages/storeOperations/appointmentInfo') },
  客人等待: { icon: PhHourglass, tone: 'warn', open: to('pages/storeOperations/wait') },
  我的预约: { icon: PhCalendarStar, tone: 'violet', open: to('pages/quickItem/myReservation/reservation') },
  我的等待: { icon: PhClockUser, tone: 'bad', open: to('pages/quickItem/myWaiting/waiting') },

  技师预离: { icon: PhUsersThree, tone: 'good', open: to('pages/departure/technician/index') },
  我的排班: { icon: PhTable, tone: 'brand', open: to('pages/quickItem/mySchedule/schedule') },
  提成汇总: { icon: PhHandCoins, tone: 'good', open: to('pages/staffCommission/staffCommissionClassify') },
  考勤打卡: { icon: PhMapPin, tone: 'brand', open: punch },
  代打卡: { icon: PhUserCheck, tone: 'good', open: to('pages/storeOperations/checkAttendance') },
  打卡设置: { icon: PhGearSix, tone: 'violet', open: to('pages/attendanceSet/index') },
  实时数据: { icon: PhChartBar, tone: 'warn', open: to('pages/storeOperations/realData') },
}

/** Nothing for a name that the app doesn't know. */
export const operationOf = (label: string): Operation | undefined =>
  Object.hasOwn(table, label) ? table[label] : undefined

export const toMenuPage = (label: string, say?: (text: string) => void) => void operationOf(label)?.open(say)
