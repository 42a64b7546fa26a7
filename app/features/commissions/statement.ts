import type {
  ByCategory,
  ClockFigures,
  CommissionBreakdown,
  CommissionSum,
  CommissionSummary,
  RewardFigures,
  SaleFigures,
} from '@contract'
import { PhWallet } from '@phosphor-icons/vue?duotone'
import type { Cell, Table } from '@/components/groupTable'
import type { Display } from './display'
import { figuresOf, isDiscounted, ladderOf, negated, wasDone, type Figure, type MonthPay } from './figures'
import { kindOf, type Kind, type KindWord } from './kinds'

const order: KindWord[] = ['clock', 'card', 'sale', 'recep', 'resRoom', 'clean', 'call', 'reward', 'punish']

export type StatementCard = Pick<Kind, 'title' | 'look'> & { word?: KindWord; figures: Figure[] }

/** Whether a kind's performance is stated after or before discounts. Other kinds have no such word. */
function discountWord(kind: Kind, display: Display) {
  if (!kind.discounted) return ''
  return isDiscounted(kind, display) ? '折后' : '折前'
}

/** The cards that sum up a statement: one for each kind that is shown and was done, and one for the salary. */
export function cardsOf(sum: CommissionSum, month: MonthPay, display: Display): StatementCard[] {
  const cards = order
    .map(kindOf)
    .filter((kind) => display[kind.shownBy] && wasDone(kind, sum))
    .map((kind): StatementCard => {
      const [work, pay] = figuresOf(kind, sum, display)
      const ladder = ladderOf(kind, month)
      const figures = [{ ...work, name: discountWord(kind, display) + work.name }, pay]
      if (ladder !== undefined) figures.push({ name: '阶梯提成', figure: ladder })
      return { word: kind.word, title: kind.title, look: kind.look, figures }
    })
  if (month.salary && month.salary > 0)
    cards.push({
      title: '基本工资',
      look: [PhWallet, 'grey'],
      figures: [{ name: '金额', figure: month.salary }],
    })
  return cards
}

/** A table of categories, each of which opens to its entries. `suffix` follows the name of a category. */
export function categoryTable<Figures>(
  columns: Record<string, (figures: Figures) => Cell>,
  groups: ByCategory<Figures>[] | undefined,
  total: Figures,
  suffix = '',
): Table {
  const cells = (figures: Figures) => Object.values(columns).map((cellOf) => cellOf(figures))
  return {
    head: ['项目', ...Object.keys(columns)],
    rows: (groups ?? []).map((group) => ({
      cells: [group.typeName + suffix, ...cells(group)],
      children: (group.detailList ?? []).map((entry) => [entry.itemName, ...cells(entry)]),
    })),
    total: groups?.length ? cells(total) : [],
  }
}

export const clockColumns: Record<string, (figures: ClockFigures) => Cell> = {
  轮: ({ lunClock }) => lunClock,
  点: ({ dianClock }) => dianClock,
  加: ({ jiaClock }) => jiaClock,
  约: ({ yueClock }) => yueClock,
}
export const payColumn = { 提成: ({ totalCommission }: { totalCommission: number }) => totalCommission }

export const saleColumns = (discounted: boolean): Record<string, (figures: SaleFigures) => Cell> => ({
  数量: ({ number }) => number,
  业绩: ({ achievement, achievementDiscount }) => (discounted ? achievementDiscount : achievement),
  ...payColumn,
})

const flatTable = <Row>(
  head: string[],
  rows: Row[] | undefined,
  cellsOf: (row: Row) => Cell[],
  total: Cell[],
): Table => ({
  head,
  rows: (rows ?? []).map((row) => ({ cells: cellsOf(row) })),
  total,
})

export const cardTable = ({ cardList, totalCard }: CommissionSummary) =>
  flatTable(
    ['卡类型', '办卡金额', '充值金额', '提成'],
    cardList,
    (row) => [row.typeName, row.cardMoney, row.rechargeMoney, row.totalCommission],
    cardList?.length ? [totalCard.cardMoney, totalCard.rechargeMoney, totalCard.totalCommission] : [],
  )

const rewardTable = (
  rows: RewardFigures[] | undefined,
  total: number | undefined,
  signed: (amount?: number) => Cell,
) =>
  flatTable(
    ['分类', '类型', '金额'],
    rows,
    (row) => [row.typeName, row.rewardTypeName, signed(row.rewardMoney)],
    ['', signed(total)],
  )

/** The table of each kind that has rows, whether it is shown or not. */
export function tablesOf(reply: CommissionBreakdown, display: Display): { kind: Kind; table: Table }[] {
  const sums = reply.totalSum ?? {}
  const tables: Record<KindWord, Table> = {
    clock: categoryTable({ ...clockColumns, ...payColumn }, reply.clockList, reply.totalClock),
    card: cardTable(reply),
    sale: categoryTable(saleColumns(display.saleMoney), reply.saleList, reply.totalSale),
    recep: categoryTable(saleColumns(display.receptionMoney), reply.receptionList, reply.totalReception),
    resRoom: flatTable(
      ['房型', '数量', '提成'],
      reply.resRoomList,
      (row) => [row.roomTypeName, row.reservationNum, row.reservationCommission],
      [sums.resRoomNum, sums.resRoomCommission],
    ),
    clean: flatTable(
      ['房型', '数量', '床位', '提成'],
      reply.cleanList,
      (row) => [row.roomTypeName, row.roomNum, row.bedNum, row.commission],
      [sums.cleanRoomNum, sums.cleanBedNum, sums.cleanCommission],
    ),
    call: {
      head: ['呼叫', '数量', '提成'],
      rows: (reply.callList ?? []).map(({ typeName, count, commission, list }) => ({
        cells: [typeName, count, commission],
        children: (list ?? []).map((entry) => [entry.serviceName, entry.count, entry.commission]),
      })),
      total: [sums.callNum, sums.callCommission],
    },
    reward: rewardTable(reply.rewardList, sums.rewardMoney, (amount) => amount),
    punish: rewardTable(reply.punishList, sums.punishMoney, negated),
  }
  return order
    .map((word) => ({ kind: kindOf(word), table: tables[word] }))
    .filter(({ table }) => table.rows.length)
}
