import {
  PhAlarm,
  PhArrowsClockwise,
  PhArrowsLeftRight,
  PhArrowUUpLeft,
  PhBed,
  PhBellRinging,
  PhBrandy,
  PhBroadcast,
  PhBroom,
  PhCalendarCheck,
  PhCalendarDots,
  PhCalendarPlus,
  PhCalendarStar,
  PhCalendarX,
  PhCallBell,
  PhCards,
  PhCashRegister,
  PhChartBar,
  PhCheckCircle,
  PhClipboardText,
  PhClockClockwise,
  PhClockUser,
  PhCoins,
  PhContactlessPayment,
  PhCreditCard,
  PhDoor,
  PhDoorOpen,
  PhFlagCheckered,
  PhGearSix,
  PhHandArrowDown,
  PhHandArrowUp,
  PhHandCoins,
  PhHourglass,
  PhIdentificationCard,
  PhKey,
  PhLink,
  PhLockKeyOpen,
  PhLockSimpleOpen,
  PhMapPin,
  PhMoonStars,
  PhNotebook,
  PhNotePencil,
  PhPauseCircle,
  PhPencilSimpleLine,
  PhPlayCircle,
  PhProhibit,
  PhReceipt,
  PhSealPercent,
  PhShoppingBag,
  PhShoppingCart,
  PhSignIn,
  PhSignOut,
  PhSquaresFour,
  PhSunHorizon,
  PhSwap,
  PhTable,
  PhTag,
  PhTimer,
  PhTrash,
  PhUserCheck,
  PhUserCirclePlus,
  PhUserPlus,
  PhUsersThree,
  PhUserSwitch,
  PhWallet,
  PhWine,
  PhWrench,
} from '@phosphor-icons/vue?duotone'
import type { SubRight, WorkbenchOperation } from '@contract'
import type { Component } from 'vue'

type Tone = 'brand' | 'good' | 'warn' | 'bad' | 'violet' | 'grey'
export interface Look {
  icon: Component
  tone: Tone
}

/** What the app itself calls an operation, mostly because there is little room. */
type OwnName =
  | '消费'
  | '换房'
  | '呼叫'
  | '换手牌'
  | '报钟'
  | '停牌'
  | '退钟'
  | '加钟'
  | '换技师'
  | '换项目'
  | '改空闲房'
  | '改为脏房'
  | '改维修房'
  | '全部'
  | '更多'
/** These rights aren't operations that a menu offers. */
type NeverOffered = '房态页面' | '技师页面' | '页面' | '结账切换折扣方案'
/** Every name under which the app shows an operation. */
export type OperationName = WorkbenchOperation | Exclude<SubRight, NeverOffered> | OwnName

/** Icon and colour of each operation, or the name of the one that it shares them with. */
export const operationLooks: Record<OperationName, [icon: Component, tone: Tone] | OperationName> = {
  // Rooms
  房态技师: [PhBed, 'brand'],
  修改房态: '房态技师',
  改空闲房: '房态技师',
  开房: [PhKey, 'good'],
  接待开房: '开房',
  调派: [PhUserPlus, 'brand'],
  调派技师: '调派',
  新增消费: [PhShoppingCart, 'warn'],
  房间消费: '新增消费',
  消费: '新增消费',
  结账: [PhWallet, 'bad'],
  房间结账: '结账',
  退房: [PhDoor, 'violet'],
  房间退房: '退房',
  整体换房: [PhArrowsLeftRight, 'violet'],
  技师换房: '整体换房',
  手牌换房: '整体换房',
  换房: '整体换房',
  客人休息: [PhMoonStars, 'violet'],
  取消休息: [PhSunHorizon, 'warn'],
  房间解锁: [PhLockKeyOpen, 'warn'],
  房间详情: [PhClipboardText, 'brand'],
  技师详情: '房间详情',
  详情: '房间详情',
  备注: [PhNotePencil, 'brand'],
  新增呼叫: [PhBellRinging, 'bad'],
  呼叫: '新增呼叫',
  呼叫服务员: [PhCallBell, 'brand'],
  处理呼叫: [PhCheckCircle, 'good'],
  打扫房间: [PhBroom, 'good'],
  改为脏房: [PhTrash, 'warn'],
  改维修房: [PhWrench, 'grey'],
  房扫提成: [PhSealPercent, 'warn'],
  房间联房: [PhLink, 'violet'],
  房间预离: [PhDoorOpen, 'warn'],
  房间测试: [PhBroadcast, 'violet'],
  绑定房卡: [PhContactlessPayment, 'violet'],
  // Hand tags
  手牌管理: [PhTag, 'violet'],
  发牌: [PhHandArrowUp, 'good'],
  退牌: [PhHandArrowDown, 'brand'],
  手牌消费: [PhShoppingBag, 'warn'],
  手牌结账: [PhCashRegister, 'bad'],
  手牌组结账: '手牌结账',
  单手牌结账: [PhReceipt, 'bad'],
  手牌联牌: [PhCards, 'violet'],
  手牌进房: [PhSignIn, 'good'],
  手牌出房: [PhSignOut, 'warn'],
  手牌解锁: [PhLockSimpleOpen, 'violet'],
  解锁: '手牌解锁',
  更换手牌: [PhArrowsClockwise, 'violet'],
  换手牌: '更换手牌',
  // Clocks
  技师报钟: [PhTimer, 'good'],
  报钟: '技师报钟',
  安排报钟: [PhAlarm, 'brand'],
  下钟: [PhFlagCheckered, 'brand'],
  下钟停牌: [PhPauseCircle, 'warn'],
  技师停牌: [PhProhibit, 'warn'],
  停牌: '技师停牌',
  取消停牌: [PhPlayCircle, 'good'],
  客人退钟: [PhArrowUUpLeft, 'bad'],
  退钟: '客人退钟',
  客人加钟: [PhClockClockwise, 'good'],
  加钟: '客人加钟',
  更换技师: [PhUserSwitch, 'violet'],
  换技师: '更换技师',
  更换项目: [PhSwap, 'warn'],
  换项目: '更换项目',
  // Members
  会员查询: [PhIdentificationCard, 'brand'],
  绑定会员: [PhUserCirclePlus, 'good'],
  关联会员: '绑定会员',
  办卡: [PhCreditCard, 'good'],
  充值: [PhCoins, 'warn'],
  存酒: [PhWine, 'violet'],
  取酒: [PhBrandy, 'bad'],
  存取酒明细: [PhNotebook, 'violet'],
  // Bookings and waiting
  预约登记: [PhCalendarCheck, 'brand'],
  预约信息: [PhCalendarDots, 'good'],
  我的预约: [PhCalendarStar, 'violet'],
  预定房间: [PhCalendarPlus, 'violet'],
  修改订房: [PhPencilSimpleLine, 'warn'],
  取消预约: [PhCalendarX, 'bad'],
  取消订房: '取消预约',
  客人等待: [PhHourglass, 'warn'],
  我的等待: [PhClockUser, 'bad'],
  // Staff and figures
  技师预离: [PhUsersThree, 'good'],
  我的排班: [PhTable, 'brand'],
  提成汇总: [PhHandCoins, 'good'],
  考勤打卡: [PhMapPin, 'brand'],
  代打卡: [PhUserCheck, 'good'],
  打卡设置: [PhGearSix, 'violet'],
  实时数据: [PhChartBar, 'warn'],
  全部: [PhSquaresFour, 'grey'],
  更多: '全部',
}

/** Returns `undefined` for a name that the app doesn't know: the backend may offer other operations. */
export function lookOf(name: string): Look | undefined {
  const look = Object.hasOwn(operationLooks, name) ? operationLooks[name as OperationName] : undefined
  if (typeof look === 'string') return lookOf(look)
  return look && { icon: look[0], tone: look[1] }
}
