import { boardOps, clockOps, handOps, isOn, same } from '@contract'
import { billLine } from '../checkout/shapes'
import { matchesSearch, listOf, textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { operate } from '../changes'
import { billLines } from '../../ledger/openBills'
import { replaceTag, runningClock } from '../../rules/clocks'
import {
  enterRoom,
  issue,
  joinTags,
  needIssued,
  objectionTo,
  roomsForTags,
  setTagRemark,
  splitTags,
  takeBack,
  unlockByHand,
} from '../../rules/handTags'
import { enteringRooms, leavingRooms, ownClockRight, tagRight } from '../../rules/rights'
import { bindCards, unboundCards } from '../../rules/roomCards'
import { handOut, roomIn, tagsByCode } from '../../rules/rooms'
import { findIn, ofStore, type Right } from '../../world'
import { tiles } from '../../world/workbench'
import { joinable, reception, tagCounts, tagRows } from './shapes'

/** The permission menu has no entry for this: only the workbench's tile gives the right. */
const JOINING: Right = tiles.手牌联牌

const tagByCode = (context: StaffContext, code: unknown) => tagsByCode(context, [textOf(code)])[0]!
const tagById = ({ world, store }: StaffContext, id: unknown) => findIn(world.handTags, store, id, '手牌')

function returnTags(context: StaffContext, codes: unknown, reason: unknown, endingClocks: boolean) {
  operate(tagRight(handOps.takeBack), context, (floor) => {
    if (!textOf(reason)) refuse('请选择退牌理由')
    takeBack(floor, tagsByCode(floor, listOf(codes)), endingClocks)
  })
}

export const handTagEndpoints = {
  ...endpoints('owner', {
    'POST /api/homeApplet/hand/handStatusCount': (_, context) => tagCounts(context),
    'POST /api/homeApplet/hand/pageByGroup': (query, context) => tagRows(context, query),
  }),

  ...endpoints('staff', {
    'POST /api/staffApplet/hand/handStatusCount': (_, context) => tagCounts(context),
    'POST /api/staffApplet/hand/pageByGroup': (query, context) => tagRows(context, query),
    'GET /api/staffApplet/hand/getBillInfoByHand'({ handCode }, context) {
      const tag = tagByCode(context, handCode)
      return tag.status ? [reception(context, tag)] : []
    },
    'POST /api/staffApplet/hand/getBillInfoListByGroupId': ({ handGroupId }, context) =>
      ofStore(context.world.handTags, context.store)
        .filter(({ party }) => same(party, handGroupId))
        .map(({ id, code }) => ({ id, handCode: code })),
    'GET /api/staffApplet/hand/getHandBillDetail'({ handCode }, context) {
      const { world, store, time } = context
      const tag = tagByCode(context, handCode)
      return {
        detailList: billLines(world, store, { tags: [tag] }).map((line) => billLine(context, line)),
        storeTime: tag.issuedAt ? time.text(tag.issuedAt) : null,
      }
    },

    'POST /api/staffApplet/hand/giveHand': ({ handCodeString, remark, staffId }, context) =>
      operate(tagRight(handOps.issue), context, (floor) =>
        issue(floor, tagByCode(context, handCodeString), staffId, textOf(remark)),
      ),
    'GET /api/staffApplet/hand/unlockHand': ({ handCode }, context) =>
      operate(tagRight(handOps.unlock), context, (floor) =>
        unlockByHand(floor, tagByCode(context, handCode)),
      ),
    'GET /api/staffApplet/hand/updateHandRemark': ({ handCode, remark }, context) =>
      operate({ menu: '手牌管理' }, context, () =>
        setTagRemark(tagByCode(context, handCode), textOf(remark)),
      ),

    'POST /api/staffApplet/room/getRoomForGuestHand': (_, context) =>
      roomsForTags(context).map(({ id, code, name }) => ({ id, roomCode: code, roomName: name })),
    'GET /api/staffApplet/hand/handInRoom': ({ handCodeString, roomId }, context) =>
      operate(enteringRooms, context, (floor) => {
        const tags = tagsByCode(floor, listOf(handCodeString))
        // Unlike a room's page, a tag's own page must not issue a tag: it may have been returned since the
        // page was opened.
        needIssued(tags)
        enterRoom(floor, roomIn(floor, roomId || refuse('请选择房间')), tags)
      }),
    'GET /api/staffApplet/hand/handOutRoom': ({ handCodeString }, context) =>
      operate(leavingRooms, context, (floor) => {
        const tags = tagsByCode(floor, listOf(handCodeString))
        needIssued(tags)
        handOut(floor, tags)
      }),

    'POST /api/staffApplet/room/checkHand'({ handCodeString }, context) {
      const objection = objectionTo(context, tagsByCode(context, listOf(handCodeString)), { isCheck: true })
      return { result: !objection, reason: objection?.message ?? '' }
    },
    'POST /api/staffApplet/hand/returnHands': ({ handCode, handCodeList, returnReason }, context) =>
      returnTags(context, listOf(handCodeList).length ? handCodeList : handCode, returnReason, false),
    'POST /api/merchant/sicHand/returnHandsAndDownClock': ({ handCodeList, returnReason }, context) =>
      returnTags(context, handCodeList, returnReason, true),

    'GET /api/staffApplet/room/getHandGroupList': ({ isSplit }, context) => joinable(context, isOn(isSplit)),
    'GET /api/staffApplet/room/handleGroup': ({ isSplit, handIds }, context) =>
      operate(JOINING, context, (floor) => {
        const tags = listOf(handIds).map((id) => tagById(context, id))
        if (isOn(isSplit)) splitTags(floor, tags)
        else joinTags(floor, tags)
      }),

    'POST /api/staff/replaceHand'({ companeRoomId, staffId, newHandId }, context) {
      const clock = runningClock(context, companeRoomId)
      if (!same(clock.staffId, staffId)) refuse('该钟已有变动，请刷新后再试')
      const tag = tagById(context, newHandId)
      const own = clock.staffId === context.staff.id ? [ownClockRight(clockOps.replaceTag)] : []
      operate([boardOps.moveTag, ...own], context, (floor) => replaceTag(floor, clock, tag))
    },

    'POST /api/roomCard/getList': ({ roomCodeCode }, context) =>
      unboundCards(context)
        .filter(({ number, code }) => matchesSearch(textOf(roomCodeCode).trim().toUpperCase(), number, code))
        .map(({ number, code }) => ({ roomCardNumber: number, roomCardCode: code })),
    'POST /api/roomCard/bindCard': ({ roomId, roomCardCodeList }, context) =>
      operate(boardOps.bindRoomCard, context, (floor) =>
        bindCards(floor, roomIn(floor, roomId), listOf(roomCardCodeList)),
      ),
  }),
}
