import { reportCodes } from '@contract'
import { textOf } from '../../core/params'
import { endpoints, findInOwnStores, storesOf, type EitherContext } from '../../endpoints'
import { booksOf } from '../../ledger/books'
import { rulesOf } from '../../ledger/cardBills'
import { companyOf, memberIn, typeOf } from '../../ledger/members'
import { usableCard } from '../../rules/cards'
import { nextCardNo, openCard, recharge } from '../../rules/cardSales'
import { find, findIn, ofStore, type Right } from '../../world'
import { orderIn, purchaseOf } from './order'
import { cardTypeTree, memberCardType, rechargeRule } from './shapes'

const selling: Right = { menu: '办卡' }
const recharging: Right = { menu: '充值' }
/** Owners can recharge the card of a member whom they have searched for, so they need this code. */
const searching = { codes: [reportCodes.memberSearch] }

/** All card types that a person may meet: those of their stores, and the chain types of their companies. */
function typesInSight(context: EitherContext) {
  const { world } = context
  const own = storesOf(context)
  const neighbours = new Set(own.flatMap((store) => companyOf(world, store)))
  return [...neighbours].flatMap((one) =>
    ofStore(world.cardTypes, one).filter(({ chain }) => chain || own.includes(one)),
  )
}

/** The store in which a recharge is booked: for staff the one where they work, for an owner the card's own. */
function placeOf(context: EitherContext, cardId: unknown) {
  if (context.staff) return context
  return findInOwnStores(context, (store) => booksOf(context.world, store).all('cards'), cardId, '会员卡')[1]
}

export const cardSaleEndpoints = {
  ...endpoints('either', {
    'POST /api/staffApplet/member/getTreeByAllCardType': (_, context) =>
      cardTypeTree(context, ofStore(context.world.cardTypes, context.store)),
  }),

  ...endpoints(
    'either',
    {
      'POST /api/staffApplet/member/getTypeById': ({ id }, context) =>
        memberCardType(context.world, find(typesInSight(context), id, '卡类型')),
      'POST /api/staffApplet/member/getListByQuery'({ limitCard }, context) {
        const type = find(typesInSight(context), limitCard, '卡类型')
        return rulesOf(context.world, type).map((rule) => rechargeRule(context.world, type, rule))
      },
      'POST /api/staffApplet/member/getRuleById'({ id }, context) {
        const rule = find(context.world.cardRules, id, '充值规则')
        return rechargeRule(context.world, find(typesInSight(context), rule.typeId, '充值规则'), rule)
      },
    },
    selling,
    recharging,
    searching,
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffApplet/member/getTreeByCardType': (_, context) =>
        cardTypeTree(
          context,
          ofStore(context.world.cardTypes, context.store).filter(({ onSale }) => onSale),
        ),
      'POST /api/staffApplet/member/getAutoCardNo': (_, context) => nextCardNo(context),
      'POST /api/staffApplet/member/createCard'({ memberCardDTO, cashierCreateList }, context) {
        const { world, store } = context
        const order = orderIn(memberCardDTO)
        const type = findIn(world.cardTypes, store, order.typeId, '卡类型')
        const card = {
          type,
          member: memberIn(world, store, order.userId),
          no: textOf(order.cardNo).trim(),
          code: textOf(order.cardCode).trim() || undefined,
          remark: textOf(order.remark) || undefined,
        }
        openCard(context, card, purchaseOf(context, 'card', type, order, cashierCreateList))
      },
    },
    selling,
  ),

  ...endpoints(
    'either',
    {
      'POST /api/staffApplet/member/createRecharge'({ memberCardDTO, cashierCreateList }, context) {
        const order = orderIn(memberCardDTO)
        const there = placeOf(context, order.id)
        const card = usableCard(there, order.id)
        const type = typeOf(there.world, card)
        recharge(there, card, purchaseOf(there, 'recharge', type, order, cashierCreateList))
      },
    },
    recharging,
    searching,
  ),
}
