import { boardOps, reportCodes, type BoundMember } from '@contract'
import { listOf, listPageOf, pageOf, textOf } from '../../core/params'
import {
  endpoints,
  type Command,
  type EitherContext,
  type ParamsOf,
  type StaffContext,
} from '../../endpoints'
import { change, operate } from '../changes'
import { cardIn, memberIn, recordOf } from '../../ledger/members'
import { bind, boundTo, unbind, type Bound } from '../../rules/bindings'
import { accountsOf, usableCard } from '../../rules/cards'
import { enrol } from '../../rules/members'
import { demoCardPassword, regulars, regularsPhone } from '../../seed/regulars'
import { find, findIn, ofStore, type Right } from '../../world'
import { tiles } from '../../world/workbench'
import { checkCard, sendCardCode } from './check'
import { countHistory, moneyHistory, moneyTotals, pointsHistory, wineStock } from './histories'
import { searchCards, searchMembers } from './search'
import { careFilesOf, careLabelsOf, careRecord, memberCard, memberDetail, memberUser } from './shapes'
import { cardsOf, inCompanyOf, memberFor } from './visibility'

const tillRights: Right[] = [
  boardOps.checkOut,
  { menu: '手牌管理', child: '结账' },
  tiles.手牌结账,
  tiles.房间结账,
]
/** The boards of rooms, technicians and tags, whose pages show the members that came. */
const boardRights: Right[] = [{ menu: '房态技师' }, { menu: '手牌管理' }]
/** All rights that lead to the members' search, enrolment or detail page. */
export const memberRights: Right[] = [
  { menu: '会员查询' },
  { menu: '办卡' },
  { menu: '充值' },
  tiles.存酒,
  tiles.取酒,
  boardOps.bindMember,
  ...tillRights,
]

/** The most members that a search returns, because it has no pages. */
const MOST_MEMBERS = 50

type Asked = Record<string, unknown>

function cardPage(asked: Asked, context: EitherContext) {
  const { list, total } = pageOf(searchCards(context, asked.param), asked)
  const accounts = list.length ? accountsOf(context) : undefined
  return { list: list.map((card) => memberCard(context, accounts!, card)), total }
}

const members = ({ param }: Asked, context: EitherContext) =>
  searchMembers(context, param)
    .slice(0, MOST_MEMBERS)
    .map((member) => memberUser(context, member))

/** A handler for requests that name a member, as `userId` or as `id`. */
const aboutMember =
  <Reply>(handle: (asked: Asked, context: EitherContext) => Reply) =>
  (asked: Asked, context: EitherContext) =>
    handle(asked, inCompanyOf(context, asked.userId ?? asked.id))

const detail = aboutMember(({ id }, context) => memberDetail(context, memberFor(context, id)))

const careLabels = aboutMember(({ userId }, context) => careLabelsOf(context, memberFor(context, userId)))

const carePage = aboutMember((asked, context) => {
  const member = memberFor(context, asked.userId)
  const [card] = textOf(asked.cardId) ? cardsOf(context, member, asked.cardId) : []
  const files = careFilesOf(context, member).filter(({ cardId }) => !card || cardId === card.id)
  return listPageOf(
    files.map((file) => careRecord(context, file)),
    asked,
  )
})

const paged = <Row>(rowsOf: (context: EitherContext, asked: Asked) => Row[]) =>
  aboutMember((asked, context) => listPageOf(rowsOf(context, asked), asked))

const totals = aboutMember((asked, context) => moneyTotals(context, asked))

/** The member and the place that a request binds or unbinds. */
function bindingIn(
  { world, store }: StaffContext,
  asked: ParamsOf<'POST /api/staffApplet/member/deleteBindMember'>,
) {
  const { memberUserId, memberCardId, roomId, handId } = asked
  const member = memberIn(world, store, memberUserId)
  const card = textOf(memberCardId) ? cardIn(world, store, memberCardId) : undefined
  if (card) find(card.memberId === member.id ? [card] : [], card.id, '会员卡')
  return {
    bound: { memberId: member.id, cardId: card?.id },
    place: {
      room: textOf(roomId) ? findIn(world.rooms, store, roomId, '房间') : undefined,
      tags: listOf(handId).map((id) => findIn(world.handTags, store, id, '手牌')),
    },
  }
}

function boundMember({ world, store }: StaffContext, { memberId, cardId }: Bound): BoundMember {
  const { id, name, phone } = recordOf(world, store, 'members', memberId)!
  return { id, name, phone, ...(cardId && { cardId, cardNo: recordOf(world, store, 'cards', cardId)!.no }) }
}

export const memberEndpoints = {
  // Owners need these for the recharge form.
  ...endpoints(
    'either',
    {
      'POST /api/memberUser/getCardInfoPage': cardPage,
      'POST /api/staffApplet/member/getUserByParam': members,
      'POST /api/memberUser/get': aboutMember(({ id }, context) => ({
        user: memberUser(context, memberFor(context, id)),
      })),
      'POST /api/staffApplet/member/get': detail,
      'POST /api/staffApplet/member/update': aboutMember(({ id, remark, labels }, context) => {
        Object.assign(memberFor(context, id), { remark: textOf(remark), labels: textOf(labels) })
      }),
      'GET /api/staffApplet/userCare/getUserLabelList': careLabels,
      'POST /api/staffApplet/userCare/getUserCarePage': carePage,
      'POST /api/staffApplet/member/getMemberCardFlowPage': paged(moneyHistory),
      'POST /api/staffApplet/member/flowStatistics': totals,
      'POST /api/staffApplet/member/getConsumptionList': paged(countHistory),
      'POST /api/staffApplet/member/cardIntegralPage': paged(pointsHistory),
      'POST /api/staffStorage/numberPage': paged(wineStock),
    },
    ...memberRights,
    { codes: [reportCodes.memberSearch] },
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberUser/getCardInfoPage': cardPage,
      'POST /api/homeAppleMemberUser/getUserByParam': members,
    },
    { codes: [reportCodes.memberSearch] },
  ),
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberUser/get': detail,
      'GET /api/homeAppleMemberUser/getUserLabelList': careLabels,
      'POST /api/homeAppleMemberUser/getUserCarePage': carePage,
      'POST /api/homeAppleMemberCard/getMemberCardFlowPage': paged(moneyHistory),
      'POST /api/homeAppleMemberCard/flowStatistics': totals,
      'POST /api/homeAppleMemberUser/getConsumptionList': paged(countHistory),
      'POST /api/homeAppleMemberCard/cardIntegralPage': paged(pointsHistory),
      'POST /api/homeAppleMemberUser/numberPage': paged(wineStock),
    },
    // The ranking of members also leads to their details.
    { codes: [reportCodes.memberSearch, reportCodes.memberRanking] },
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffApplet/member/createUser'(form, context) {
        const gifts = change(context, (floor) =>
          enrol(floor, {
            name: textOf(form.name).trim(),
            phone: textOf(form.phone),
            birthday: textOf(form.birthday),
            remark: textOf(form.remark),
            isMessage: form.isMessage === true,
            recommenderId: textOf(form.recommenderId),
          }),
        )
        return gifts.length ? { sendCoupon: gifts.map(({ name }) => `${name}×1`).join('、') } : {}
      },
    },
    ...memberRights,
  ),

  ...endpoints(
    'staff',
    {
      'GET /api/sendMessage/cardSendSmsCode': ({ cardId }, context) =>
        sendCardCode(context, usableCard(context, cardId)),
      'POST /api/staffApplet/room/checkPassword': ({ id, type, password }, context) =>
        checkCard(context, usableCard(context, id), { way: type, secret: password }),
    },
    ...tillRights,
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffApplet/member/getBindMemberList'({ roomIdList, handCodeList }, context) {
        const { world, store } = context
        const rooms = ofStore(world.rooms, store).filter(({ id }) => listOf(roomIdList).includes(String(id)))
        const tags = ofStore(world.handTags, store).filter(({ code }) => listOf(handCodeList).includes(code))
        return boundTo(world, rooms, tags).map((bound) => boundMember(context, bound))
      },
    },
    ...boardRights,
    ...tillRights,
  ),

  ...endpoints('staff', {
    'POST /api/staffApplet/member/bindMember': (asked, context) =>
      operate(boardOps.bindMember, context, (floor) => {
        const { bound, place } = bindingIn(context, asked)
        if (bound.cardId) usableCard(floor, bound.cardId)
        bind(floor, bound, place)
      }),
    'POST /api/staffApplet/member/deleteBindMember': (asked, context) =>
      operate(boardOps.bindMember, context, (floor) => {
        const { bound, place } = bindingIn(context, asked)
        unbind(floor, bound, place)
      }),
  }),
}

export const membersCommand: Command = {
  usage: '[门店编号]  列出可用来试用的会员，和会员卡的消费密码',
  run({ world }, [storeId = '11']) {
    const { id } = world.storeOf(storeId)
    const lines = regulars.map(({ name, says }, i) => `${regularsPhone(id, i)}  ${name}：${says}`)
    return [...lines, `消费密码都是 ${demoCardPassword}`].join('\n  ')
  },
}
