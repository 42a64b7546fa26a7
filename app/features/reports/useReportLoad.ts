import { useGrowingList, useLoad, type ListPage, type LoadState } from '@/common/load'
import type { Report, ReportQuery } from './useReport'

/** Store and period of the report, and the page's own filter; undefined until there is a period. */
type Asked<Filter> = (ReportQuery & Filter) | undefined

const questionOf = <Filter extends object>({ query }: Report, filter?: () => Filter) =>
  function question(): Asked<Filter> {
    return query.value && ({ ...query.value, ...filter?.() } as ReportQuery & Filter)
  }

/** Lets a load begin with the report's first period, and anew with every choice. */
function follow<State extends { reload: () => unknown }>({ query, onChoice }: Report, state: State) {
  const reload = () => query.value && state.reload()
  onChoice(reload)
  void reload()
  return { ...state, reload }
}

/**
 * A load for the report's store and period, and for a `filter` of the page's own: `fetch` gets all three as one object.
 * Its figures go as soon as one of them changes, and a reply for others is dropped. Any part of the page can have one.
 */
export const useReportLoad = <T, Filter extends object = object>(
  report: Report,
  fetch: (query: ReportQuery & Filter) => Promise<T>,
  filter?: () => Filter,
) => {
  const load = (query: Asked<Filter>) => fetch(query!)
  return follow(report, useLoad(load, questionOf(report, filter)))
}

/** The same for a list that comes page by page; see `usePagedList`. */
export const useReportList = <Page extends ListPage<unknown>, Filter extends object = object>(
  report: Report,
  fetchPage: (pageNumber: number, query: ReportQuery & Filter) => Promise<Page>,
  filter?: () => Filter,
  idOf?: (item: Page['items'][number]) => unknown,
) => {
  const load = (pageNumber: number, query: Asked<Filter>) => fetchPage(pageNumber, query!)
  return follow(report, useGrowingList(load, questionOf(report, filter), idOf))
}

/** For figures that come from several loads: when `state` is loaded again, so are the others that have failed. */
export const retriedWith = <State extends LoadState>(others: LoadState[], state: State): State => ({
  ...state,
  reload() {
    for (const { failed, reload } of others) if (failed.value) void reload()
    return state.reload()
  },
})
