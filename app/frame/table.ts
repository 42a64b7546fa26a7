import type { Component } from 'vue'

/** How a page's window looks and behaves. */
export interface WindowStyle {
  /** Text of the navigation bar; the app's own name when absent. */
  title?: string
  /** The page draws its own header; the frame shows no navigation bar. */
  ownHeader?: boolean
  /** Pulling down runs the page's `onPullDown`. */
  pullDown?: boolean
  /** Distance from the end of the page, in pixels, at which `onReachBottom` runs. */
  reachBottom?: number
  /** No bounce at the ends of the page. */
  noBounce?: boolean
  /** Lies over the page that opened it and leaves it visible. */
  overlay?: boolean
  /** A page of the tab bar: it stays alive while another tab is shown. */
  tab?: boolean
  /** Shows store events as a card over the page. */
  msgPopup?: boolean
}

export interface PageDef<Params extends object, Result> {
  load: () => Promise<{ default: Component }>
  style: WindowStyle
  /** Never called: carries the types of parameters and result. */
  types?: (params: Params) => Result
}

/** One line of the page table: parameters and result are typed here, once. */
export function page<Params extends object = object, Result = void>(
  load: () => Promise<{ default: Component }>,
  style: WindowStyle = {},
): PageDef<Params, Result> {
  return { load, style }
}
