/*
 * Builds the home page of a staff member and stores their changes to it. Each read or write of the
 * layout starts from what `offersFor` allows right now, so a saved id is checked when it arrives
 * and filtered again when it is shown. The saved state is one record per person in
 * `world.workbenches`, made at their first save; defaults stand in for a list that it lacks.
 */
import { same, type HomeElement, type Id } from '@contract'
import { parseJson, recordsOf, textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { onSiteSettings, roomReminderSettings } from '../reminders/settings'
import type { Workbench } from '../../world'
import { defaultsFor, offersFor } from '../../world/workbench'

const SEARCH: HomeElement = { id: 1, elementName: '搜索' }
const gridOf = (subList: HomeElement[]): HomeElement => ({ id: 2, elementName: '快捷菜单', subList })
const element = ({ id, name }: { id: number; name: string }): HomeElement => ({ id, elementName: name })

const savedBy = ({ world, staff }: StaffContext) =>
  world.workbenches.find((workbench) => workbench.staffId === staff.id)

/** A card with the settings that the user saved, without services or groups that the store no longer has. */
function cardOf(context: StaffContext, offer: { id: number; name: string }): HomeElement {
  const { world, store } = context
  const saved = savedBy(context)?.settings[offer.id]
  // Functions, so that only the asked card's settings are worked out. Card 4 ignores what was
  // saved, card 6 takes it whole, and an id without an entry gets `extData: null`.
  const settings = {
    4: () => {
      const { handFlow, roomFlow } = world.companies.find(({ id }) => id === store.companyId)!
      return { storeModel: store.storeModel, handFlow, roomFlow }
    },
    5: () => onSiteSettings(world, store, saved),
    6: () => saved ?? roomReminderSettings(world, store),
  }[offer.id]
  return { ...element(offer), extData: settings ? JSON.stringify(settings()) : null }
}

/** Returns the offered records with these ids, in this order and without duplicates. */
const chosen = <T extends { id: number }>(ids: Id[], offered: T[]) =>
  [...new Set(ids.map(Number))].flatMap((id) => offered.filter((offer) => offer.id === id))

/** The ids that the phone sent. Refuses one that isn't offered to this person. */
const idsOf = (elements: { id?: unknown }[], offered: { id: number }[]): number[] =>
  elements.map((sent) => offered.find(({ id }) => same(id, sent.id))?.id ?? refuse('没有该应用的权限'))

function save(context: StaffContext, change: Partial<Workbench>) {
  const { world, staff } = context
  const saved = savedBy(context)
  // Replaces only the fields in `change`: saving a layout keeps the card settings, and the
  // reverse.
  if (saved) Object.assign(saved, change)
  else world.workbenches.push({ staffId: staff.id, settings: {}, ...change })
}

export const workbenchEndpoints = {
  ...endpoints('staff', {
    'GET /api/homepage/getHomepageStaffConfig'(_, context) {
      const { staff, store } = context
      const { groups, cards } = offersFor(staff, store)
      if (!groups.length) return []
      // Each list falls back separately, because a person who has only saved a card's settings has
      // a record without `tiles` and `cards`. A saved empty list stays empty.
      const { tiles = defaultsFor(staff).tiles, cards: own = defaultsFor(staff).cards } =
        savedBy(context) ?? {}
      const offered = groups.flatMap((group) => group.tiles)
      return [
        SEARCH,
        gridOf(chosen(tiles, offered).map(element)),
        ...chosen(own, cards).map((card) => cardOf(context, card)),
      ]
    },

    'GET /api/homepage/getAllHomepageElement'(_, context) {
      const { groups, cards } = offersFor(context.staff, context.store)
      if (!groups.length) return []
      // Group ids are numbered afresh for each reply: three groups get 100, 101 and 102.
      const subList = groups.map((group, i) => ({
        id: 100 + i,
        elementName: group.name,
        subList: group.tiles.map(element),
      }))
      return [SEARCH, gridOf(subList), ...cards.map((card) => cardOf(context, card))]
    },

    'POST /api/homepage/saveHomepageStaffConfig'(layout, context) {
      const offers = offersFor(context.staff, context.store)
      // Goes by position, as the page was sent: search, grid, then cards. Elements with ids 1, 2,
      // 5, 4 save the cards as 5, 4.
      const [, grid, ...cards] = recordsOf(layout as HomeElement[])
      if (!same(grid?.id, 2)) refuse('首页配置有误')
      const tiles = idsOf(
        recordsOf(grid!.subList),
        offers.groups.flatMap((group) => group.tiles),
      )
      // The card ids are checked before `save` runs, so one refused id leaves the old layout
      // untouched.
      save(context, { tiles, cards: idsOf(cards, offers.cards) })
      return null
    },

    'POST /api/homepage/updateSetting'({ id, extData }, context) {
      const [card] = idsOf([{ id }], offersFor(context.staff, context.store).cards)
      // Copies the other cards' settings, since `save` replaces `settings` as a whole: `{5: a}`
      // with a change to card 6 becomes `{5: a, 6: b}`.
      save(context, { settings: { ...savedBy(context)?.settings, [card!]: parseJson(textOf(extData)) } })
      return null
    },

    // The demo's rooms have no devices that could show the message.
    'POST /api/staffAppletUser/sendRemind': (_, { staff }) =>
      staff.rights === 'all' ? null : refuse('没有权限'),
  }),

  ...endpoints('either', {
    'GET /api/staffAppletUser/getAppLastVer': (_, { world }) => world.release,
  }),
}
