import type { Component, PublicProps } from 'vue'

/** How a page's window looks and behaves. */
export interface WindowStyle {
  /** Text of the navigation bar; the app's own name when absent. */
  title?: string
  /** The page draws its own header; the frame shows no navigation bar. */
  ownHeader?: boolean
  /** Pulling down runs the page's `onPullDown`. */
  pullDown?: boolean
  /** No bounce at the ends of the page. */
  noBounce?: boolean
  /** Lies over the page that opened it and leaves it visible. */
  overlay?: boolean
  /** A page of the tab bar: it stays alive while another tab is shown. */
  tab?: boolean
  /** Shows events of the store as a card over the page. */
  msgPopup?: boolean
  /** A link from outside may open the page, with or without a login. */
  shareable?: boolean
}

type PropsOf<Page> = Page extends new (...args: never[]) => { $props: infer Props } ? Props : never
/** The parameters of a page or dialog: its props, without those that every component has. */
export type ParamsOfComponent<Page> = Omit<PropsOf<Page>, keyof PublicProps | 'onDone'>
/** The result of a page or dialog: what it emits as `done`. */
export type ResultOfComponent<Page> = 'onDone' extends keyof PropsOf<Page>
  ? PropsOf<Page> extends { onDone?: (result: infer Result) => unknown }
    ? Result
    : never
  : undefined

export interface PageDef<Page = Component> {
  load: () => Promise<{ default: Page }>
  style: WindowStyle
}

/** One row of the page table. Parameters and result follow from the page's component. */
export const page = <Page>(load: PageDef<Page>['load'], style: WindowStyle = {}): PageDef<Page> => ({
  load,
  style,
})
