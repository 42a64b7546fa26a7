import { isShareable, relaunch, stack, topPage, type PageEntry, type Route } from './stack'

/**
 * A page's address as text, for places that can carry nothing else: "/", the route and the parameters. Each value is
 * encoded, and then the whole once more, so that it fits into another address.
 */
export function routeToURL(route: string, params: object = {}) {
  const query = Object.entries(params)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  return encodeURIComponent(`/${route}${query.length ? '?' : ''}${query.join('&')}`)
}

/** Reads what `routeToURL` wrote. */
export function urlToObj(address: string) {
  const decoded = decodeURIComponent(address)
  const at = decoded.indexOf('?')
  const path = (at < 0 ? decoded : decoded.slice(0, at)).slice(1)
  const query: Record<string, string> = {}
  for (const piece of at < 0 ? [] : decoded.slice(at + 1).split('&')) {
    const end = piece.indexOf('=')
    if (piece)
      query[decodeURIComponent(end < 0 ? piece : piece.slice(0, end))] =
        end < 0 ? '' : decodeURIComponent(piece.slice(end + 1))
  }
  return { path, query }
}

/** A link that opens a shareable page from outside. `app` is the app's own address. */
export function linkTo(app: string, route: Route, params: Record<string, string>) {
  const link = new URL(app)
  // The page's name comes first, so that it survives when the end of the link gets cut off.
  for (const [name, value] of Object.entries({ page: route, ...params })) link.searchParams.set(name, value)
  return link.href
}

/**
 * Starts the app from the page that a link names; any other address leads to the start page. A link that was cut off
 * still opens its page, with the parameters that are left.
 */
export function followLink(address: string) {
  const { page, ...params } = Object.fromEntries(new URL(address).searchParams)
  return isShareable(page) ? relaunch(page, params) : relaunch('pages/initPage')
}

/** The address of the page that the user is looking at. */
export function getCurrentPageUrlWithArgs() {
  const page = topPage()
  return page ? routeToURL(page.route, page.params) : ''
}

/** Finds the uppermost open page with this route (and these parameters), and how many pages lie on it. */
export function returnHistoryRoute(
  route: string,
  params?: object,
): { index: number; page: PageEntry | undefined } {
  const at = stack.findLastIndex(
    (entry) =>
      entry.route === route && (!params || routeToURL(route, entry.params) === routeToURL(route, params)),
  )
  return { index: stack.length - 1 - at, page: stack[at] }
}
