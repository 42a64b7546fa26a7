import { auditStates, messageModules, officeCodes, todoTypes, type Verdict } from '@contract'
import { Refusal, refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import { find, type Approval, type BillChange, type Message, type World } from '../world'
import { checkCorrection, Holdings } from './corrections'
import type { Floor } from './floor'

type Now = Pick<Floor, 'world' | 'time'>

/** By a request's kind: its `type` for the phone, the code of its message, and its name. */
export const requestKinds = {
  income: { type: todoTypes.cashEntry, dataCode: officeCodes.cashEntry, name: '门店收支' },
  expense: { type: todoTypes.cashEntry, dataCode: officeCodes.cashEntry, name: '门店收支' },
  reward: { type: todoTypes.reward, dataCode: officeCodes.reward, name: '员工奖惩' },
  punishment: { type: todoTypes.reward, dataCode: officeCodes.reward, name: '员工奖惩' },
  bill: { type: todoTypes.bill, dataCode: officeCodes.bill, name: '修改消费账单' },
  cardBill: { type: todoTypes.cardBill, dataCode: officeCodes.cardBill, name: '修改办卡充值账单' },
} as const

/** A short text that tells a request from others of its kind. */
const subjectIn = (world: World, request: Approval) =>
  'billId' in request
    ? `账单${request.billId}`
    : `${find(world.staff, request.staffId, '员工').name} ${request.name}${request.money}元`

/** Files a request. Returns the messages for its approvers. */
export function fileRequest(world: World, request: Approval): Message[] {
  const { id: dataId, storeId, filedAt: at } = request
  // Each wish is about the bill's payments as they stand now, so a second one would no longer fit once the
  // first is approved.
  const isRival = (one: Approval) =>
    !one.decision && 'billId' in one && 'billId' in request && one.billId === request.billId
  if (world.approvals.some(isRival)) refuse('该账单已有待审核的修改')

  const { name, dataCode } = requestKinds[request.kind]
  const content = `【${world.storeOf(storeId).name}】${subjectIn(world, request)}：${request.remark}`
  const messages = request.approverIds.map((personId) => ({
    id: world.newId(),
    personId,
    storeId,
    at,
    module: messageModules.approval,
    title: `${name}审核`,
    content,
    dataCode: String(dataCode),
    dataId,
    read: false,
  }))
  world.approvals.push(request)
  world.messages.push(...messages)
  return messages
}

/** Checks that a request can be approved, and returns a function that books the approval. */
function checkApproval({ world, time }: Now, holdings: Holdings, request: Approval, change?: BillChange) {
  const store = world.storeOf(request.storeId)
  if ('billId' in request)
    return checkCorrection({ world, time, store }, holdings, request, change ?? request.wish)
  const { id, kind, name, category, staffId, money, remark } = request
  return () => {
    // A store's income and expenses are kept only as requests: no report counts them.
    if (kind === 'reward' || kind === 'punishment')
      booksOf(world, store).enter('tasks', {
        id,
        kind,
        name,
        category,
        staffId,
        money,
        remark,
        doneAt: time.now(),
      })
  }
}

export function checkPending({ decision }: Approval) {
  if (decision)
    refuse(`该申请${decision.verdict === auditStates.approved ? '已审核通过' : '已被驳回'}，不能重复审核`)
}

/** Approves or rejects a request; that is final. A bill is corrected by `change` or, without it, as was asked. */
export function decide(now: Now, request: Approval, verdict: Verdict, by: number, change?: BillChange) {
  checkPending(request)
  if (verdict === auditStates.approved) checkApproval(now, new Holdings(), request, change)(by)
  request.decision = { verdict, at: now.time.now(), by }
}

/** Approves all of these pending requests as they were asked, or none of them. */
export function approveAll(now: Now, requests: Approval[], by: number) {
  const holdings = new Holdings()
  const checked = requests.map((request) => {
    try {
      return { request, book: checkApproval(now, holdings, request) }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return refuse(`${subjectIn(now.world, request)}：${error.message}。全部待办均未同意`)
    }
  })
  for (const { request, book } of checked) {
    book(by)
    request.decision = { verdict: auditStates.approved, at: now.time.now(), by }
  }
}
