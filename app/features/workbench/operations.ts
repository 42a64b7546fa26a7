import { errCodes, type WorkbenchOperation } from '@contract'
import { sendPost } from '@/common/request'
import { msg, openPage, showModal, type ParamsOf, type Route } from '@/frame'
import type { ParamsArg } from '@/frame/stack'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'

interface Operation {
  /** What a tap does. It passes a text to `say` after a success that can't be seen otherwise. */
  run: (say?: (text: string) => void) => unknown
  /** The page that it leads to. */
  route?: Route
}

const to = <K extends Route>(route: K, ...params: ParamsArg<K>): Operation => ({
  route,
  run: () => openPage(route, ...params),
})
const forRoom = (type: ParamsOf<'pages/searchHouse/index'>['type']) => to('pages/searchHouse/index', { type })
const forHand = (type: ParamsOf<'pages/searchHand/index'>['type']) => to('pages/searchHand/index', { type })

async function testRooms(say?: (text: string) => void) {
  if (!(await showModal({ title: '提示', content: '是否确定给所有房间发送测试消息？' }))) return
  const reply = await sendPost('/api/staffAppletUser/sendRemind', { ids: '' }).catch(() => undefined)
  if (reply?.errCode === errCodes.success) say?.('提醒成功！')
}

function punch() {
  if (useStoreSettings().canPunchByPhone) return openPage('pages/quickItem/signIn/signIn')
  msg('门店未开启手机打卡，不能使用打卡功能!')
}

function recharge() {
  // The member pages offer to recharge from here on.
  useSession().rechargeCard = 1
  return openPage('pages/storeOperations/rechargeCard')
}

/** The operations by the names on their tiles. */
const operations: Record<WorkbenchOperation | '新增消费' | '结账', Operation> = {
  房态技师: to('pages/quickItem/roomTech/index'),
  开房: forRoom('kf'),
  调派: forRoom('dp'),
  房间消费: forRoom('xzxf'),
  新增消费: forRoom('xzxf'),
  房间结账: forRoom('jz'),
  结账: forRoom('jz'),
  退房: forRoom('tf'),
  新增呼叫: forRoom('xzhj'),
  呼叫服务员: forRoom('hjfw'),
  绑定会员: forRoom('bdhy'),
  打扫房间: to('pages/storeOperations/cleanRoom'),
  房扫提成: to('pages/storeOperations/roomCommission'),
  房间联房: to('pages/storeOperations/unitedRoom'),
  房间预离: to('pages/departure/room/index'),
  房间测试: { run: testRooms },

  手牌管理: to('pages/storeOperations/handManagement', { from: 'staff' }),
  发牌: forHand('spfp'),
  手牌消费: forHand('spxz'),
  手牌结账: forHand('spjz'),
  退牌: forHand('sptp'),
  手牌联牌: to('pages/storeOperations/unitedHand'),

  会员查询: to('pages/storeOperations/memberQuery'),
  办卡: to('pages/storeOperations/createdCardIndex'),
  充值: { run: recharge, route: 'pages/storeOperations/rechargeCard' },
  存酒: to('pages/wine/selectWineVip', { wineType: 1 }),
  取酒: to('pages/wine/selectWineVip', { wineType: 2 }),
  存取酒明细: to('pages/wine/wineDetailList'),

  预约登记: to('pages/storeOperations/register', { type: 1 }),
  预约信息: to('pages/storeOperations/appointmentInfo'),
  客人等待: to('pages/storeOperations/wait'),
  我的预约: to('pages/quickItem/myReservation/reservation'),
  我的等待: to('pages/quickItem/myWaiting/waiting'),

  技师预离: to('pages/departure/technician/index'),
  我的排班: to('pages/quickItem/mySchedule/schedule'),
  提成汇总: to('pages/staffCommission/staffCommissionClassify'),
  考勤打卡: { run: punch, route: 'pages/quickItem/signIn/signIn' },
  代打卡: to('pages/storeOperations/checkAttendance'),
  打卡设置: to('pages/attendanceSet/index'),
  实时数据: to('pages/storeOperations/realData'),
}

/** Undefined for a label that the app doesn't know: the backend may offer others. */
const operationOf = (label: string): Operation | undefined =>
  Object.hasOwn(operations, label) ? operations[label as keyof typeof operations] : undefined

export const toMenuPage = (label: string, say?: (text: string) => void) => void operationOf(label)?.run(say)

/** The pages that these operations lead to. */
export const routesOf = (labels: string[]) => labels.flatMap((label) => operationOf(label)?.route ?? [])
