/*
 * Serves the phones' pages for bottles that members leave with a store: finding a member, storing
 * and taking out, what is left, and the history. Stock isn't kept as a number here. Bookings are
 * signed entries in world.wineEntries, and the balance in the history is summed up from them.
 * Having one of the listed rights opens the endpoints, while adding an entry asks again for the
 * rights of its own operation.
 */
import {
  pick,
  same,
  wineActions,
  type WineHistoryEntry,
  type WineMember,
  type WineStorageRecord,
} from '@contract'
import { total } from '../../core/amounts'
import { matchesSearch, listOf, listPageOf, recordsOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { operate } from '../changes'
import type { Member } from '../../ledger/memberRecords'
import { cardIn, memberIn, membersIn, recordOf } from '../../ledger/members'
import { memberRights } from '../members'
import { wineStock } from '../members/histories'
import { usableCard } from '../../rules/cards'
import { deposit, withdraw } from '../../rules/wine'
import { find, findIn, ofStore, type Right, type WineEntry } from '../../world'
import { isTile, tiles } from '../../world/workbench'

const wineTiles = [tiles.存酒, tiles.取酒, tiles.存取酒明细]
/**
 * Rights to a member's detail page, from which bottles can be stored and taken out. The tiles for bottles are left out,
 * because they don't lead to that page.
 */
const byDetail = memberRights.filter((right) => !wineTiles.some(({ tile }) => isTile(right, tile)))
/**
 * One of these rights is enough: the tile of the operation itself or any that leads to the
 * member's detail page.
 */
const byTiles = (...own: Right[]) => [...own, ...byDetail]

const wineMember = ({ id, name, phone, sex = 0, birthday, picture }: Member): WineMember => ({
  id,
  name,
  phone,
  sex,
  birthday: birthday ?? null,
  headPortrait: picture ?? null,
})

/**
 * Entries hold just the member's id, so name and phone in the history are the present ones. The
 * record has to exist for every entry.
 */
const ownerOf = ({ world, store }: StaffContext, { memberId }: WineEntry) =>
  recordOf(world, store, 'members', memberId)!

function historyEntry(context: StaffContext, entry: WineEntry): WineHistoryEntry {
  const { world, time } = context
  const { memberId, goodsId, number, at, staffId } = entry
  const member = ownerOf(context, entry)
  const { cardNo, name } = find(world.staff, staffId, '员工')
  // The balance right after this entry: the signed numbers of the same member and goods up to and
  // including it, over all their cards. With 3 in stock, storing 2 shows 5 and taking out 3 then
  // shows 2. This needs wineEntries in booking order and the entry object itself, since indexOf
  // compares by identity.
  const soFar = world.wineEntries
    .slice(0, world.wineEntries.indexOf(entry) + 1)
    .filter((one) => one.memberId === memberId && one.goodsId === goodsId)
  return {
    action: number > 0 ? wineActions.deposit : wineActions.withdrawal,
    createTime: time.text(at),
    goodsName: find(world.goods, goodsId, '商品').name,
    number: Math.abs(number),
    userName: member.name,
    userPhone: member.phone,
    remainNumber: total(soFar, (one) => one.number),
    staffInfo: `${cardNo} ${name}`,
  }
}

export const wineEndpoints = endpoints(
  'staff',
  {
    'POST /api/staffApplet/member/getUserPage'(asked, { world, store }) {
      // A blank search finds nobody instead of listing all members.
      const text = textOf(asked.name).trim()
      const found = text
        ? membersIn(world, store).filter(({ name, phone }) => matchesSearch(text, name, phone))
        : []
      return listPageOf(found.sort((a, b) => b.createdAt - a.createdAt).map(wineMember), asked)
    },

    'GET /api/staffStorage/getWarehouseList': (_, { world, store }) =>
      ofStore(world.warehouses, store).map(pick('id', 'name')),

    'GET /api/staffStorage/userList': ({ userId }, context) =>
      wineStock(context, { userId }).map(({ goodsName, number }) => ({
        goodsDetailStr: `${goodsName}×${number}；`,
      })),

    'POST /api/staffStorage/add'({ type, records, userId, cardNo, cardId }, context) {
      const { world, store } = context
      const member = memberIn(world, store, userId)
      // The cardId counts only along with a cardNo. Without one the bottles belong to the member
      // and no card, whatever cardId was sent.
      const card = textOf(cardNo) ? cardIn(world, store, cardId) : undefined
      // The card has to be this member's own, not just one known to the store.
      if (card && card.memberId !== member.id) refuse('会员卡不存在')
      const holder = { memberId: member.id, cardId: card?.id }
      // All lines are resolved before anything is booked, so unknown goods in the last line stop
      // the whole request.
      const lines = recordsOf(records as WineStorageRecord[]).map(({ goodsId, number, warehouseId }) => ({
        goods: findIn(world.goods, store, goodsId, '商品'),
        number: wholeOf(number),
        warehouseId: textOf(warehouseId),
      }))
      if (same(type, wineActions.withdrawal))
        return operate(byTiles(tiles.取酒), context, (floor) => withdraw(floor, holder, lines))
      if (!same(type, wineActions.deposit)) refuse('参数有误')
      // Reached by deposits alone, as withdrawals have returned above.
      if (card) usableCard(context, card.id)
      operate(byTiles(tiles.存酒), context, (floor) => deposit(floor, holder, lines))
    },

    'POST /api/staffStorage/pageList'(asked, context) {
      // An empty filter sets no limit. Ids are compared as strings, because requests may carry
      // them as either type.
      const goodsIds = listOf(asked.goodsIds)
      const phone = textOf(asked.searchStr).trim()
      const entries = ofStore(context.world.wineEntries, context.store)
        .filter(({ goodsId }) => !goodsIds.length || goodsIds.includes(String(goodsId)))
        .filter(({ staffId }) => !textOf(asked.staffId) || same(staffId, asked.staffId))
        .filter((entry) => matchesSearch(phone, ownerOf(context, entry).phone))
      // Newest first. The filters made a new array, so reversing it leaves wineEntries in the
      // order that the balances depend on.
      const { list } = listPageOf(entries.reverse(), asked)
      // Balances are worked out for the requested page only, as each one goes through the entries
      // again.
      return { list: list.map((entry) => historyEntry(context, entry)) }
    },
  },
  ...byTiles(...wineTiles),
)
