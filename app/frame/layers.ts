import { markRaw, onScopeDispose, watch, type Component, type Ref } from 'vue'
import ActionSheet from './ActionSheet.vue'
import type { Modal } from './modal'
import ModalDialog from './ModalDialog.vue'
import { thisPage, waitFor } from './page'
import { appLayers, newKey, topPage, type Layer } from './stack'
import type { ParamsOfComponent, ResultOfComponent } from './table'

/** How many dialogs have been opened since the start. */
let opened = 0

/**
 * Shows a component over the present page, or over the app itself, until it emits `done`; resolves with that result.
 * If the user goes back instead, it closes and resolves with `undefined`.
 */
export function openLayer<Dialog extends Component>(
  component: Dialog,
  props: ParamsOfComponent<Dialog>,
  over: 'page' | 'app' = 'page',
): Promise<ResultOfComponent<Dialog> | undefined> {
  const layers = (over === 'page' && !isAppHeld() && topPage()?.layers) || appLayers
  opened++
  return new Promise((resolve) => {
    const layer: Layer = {
      key: newKey(),
      component: markRaw(component),
      props,
      close(result) {
        const at = layers.indexOf(layer)
        if (at < 0) return
        layers.splice(at, 1)
        resolve(result as ResultOfComponent<Dialog> | undefined)
      },
    }
    layers.push(layer)
  })
}

/**
 * Covers the whole app with a component until the returned function is called, for work that the user must not walk
 * away from. Neither taps nor the back button get past it; dialogs that open meanwhile lie above it.
 */
export function holdApp<Cover extends Component>(component: Cover, props: ParamsOfComponent<Cover>) {
  const layer: Layer = { key: newKey(), component: markRaw(component), props, holds: true, close: () => {} }
  opened++
  appLayers.push(layer)
  return () => {
    const at = appLayers.indexOf(layer)
    if (at >= 0) appLayers.splice(at, 1)
  }
}
export const isAppHeld = () => appLayers.some(({ holds }) => holds)

/**
 * For a reply that is to open a page or a dialog. Returns `undefined` if the user has opened another page or dialog
 * meanwhile, so that nothing pops up over it.
 */
export async function ifStillHere<T>(answer: Promise<T>): Promise<T | undefined> {
  const page = topPage()
  const before = opened
  const reply = await waitFor(answer)
  return page === topPage() && before === opened ? reply : undefined
}

/** Shows a dialog; returns true if the user confirmed. */
export const showModal = async (modal: Modal, over?: 'app') =>
  (await openLayer(ModalDialog, modal, over)) === true

/**
 * Lets the user choose from a list at the bottom of the screen. `chosen` is the present choice, `about` says to whom or
 * what the list applies; returns the index of the new one, or `undefined`.
 */
export const chooseFrom = (names: string[], title?: string, chosen?: number, about?: string) =>
  openLayer(ActionSheet, { names, title, chosen, about })

/** Lets the back button close a sheet that stands in a page's own template. */
export function useLayer(open: Ref<boolean>, { onTop = false } = {}) {
  const { layers } = thisPage()
  const layer: Layer = { key: newKey(), close: () => (open.value = false), onTop }
  const leave = () => {
    const at = layers.indexOf(layer)
    if (at >= 0) layers.splice(at, 1)
  }
  watch(open, (shown) => (shown ? layers.push(layer) : leave()), { immediate: true, flush: 'sync' })
  onScopeDispose(leave)
}
