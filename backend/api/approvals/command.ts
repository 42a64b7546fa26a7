/*
 * Files a sample request from the command line. The command reads its words, fileSample builds a
 * request for the store, and fileRequest records it and returns the messages that are then pushed
 * one by one.
 */
import type { Backend } from '../../backend'
import { refuse } from '../../core/refusal'
import type { Command } from '../../endpoints'
import { pushMessage } from '../messages'
import { fileRequest, requestKinds } from '../../rules/approvals'
import { sampleRequest, type Particulars } from '../../seed/approvals'
import type { Approval } from '../../world'

/**
 * Files a sample request in place of a store's cashier, because the app has no page for that. Its approvers get their
 * message and push.
 */
export function fileSample(backend: Backend, kind: Approval['kind'], storeId = 11, given: Particulars = {}) {
  const { world, time } = backend
  const desk = { world, time, store: world.storeOf(storeId), newId: world.newId }
  const request = sampleRequest(desk, kind, time.now(), given)
  for (const message of fileRequest(world, request)) pushMessage(backend, message)
  return request
}

const kinds = Object.keys(requestKinds) as Approval['kind'][]

export const approvalCommand: Command = {
  usage: `<${kinds.join('|')}> [门店] [金额] [说明]  提交一条待审批的申请，例如 approval punishment 11 12.5 迟到`,
  run(backend, [word, storeId = '11', ...rest]) {
    const kind = kinds.find((one) => one === word) ?? refuse(`种类是 ${kinds.join('、')} 之一`)
    // The amount is optional, and is taken off the rest only if it looks like one. So "12.5 迟到"
    // gives 12.5 and the remark "迟到", while "迟到" alone stays whole and leaves the amount
    // undefined.
    const money = /^\d{1,8}(\.\d{1,2})?$/.test(rest[0] ?? '') ? Number(rest.shift()) : undefined
    const { id } = fileSample(backend, kind, Number(storeId), { money, remark: rest.join(' ') || undefined })
    return `申请 ${id}：${backend.world.storeOf(storeId).name} ${requestKinds[kind].name}`
  },
}
