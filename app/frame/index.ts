export { chooseFrom, holdApp, ifStillHere, isAppHeld, openLayer, showModal, useLayer } from './layers'
export type { Modal } from './modal'
export { emit, on } from './events'
export { latest, onBack, onHide, onPullDown, onShow, useSubmitLock, oncePer, usePage, waitFor } from './page'
export {
  back,
  fetchAhead,
  openPage,
  relaunch,
  requestBack,
  showAnew,
  stack,
  switchTab,
  topPage,
  type ParamsOf,
  type Route,
} from './stack'
export { msg } from './toast'
export { page } from './table'
export { default as PageHeader } from './PageHeader.vue'
