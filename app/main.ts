import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import './base.css'
import { chatApp, push_config } from './common/config'
import { device, installDevice } from './device'
import { browserDevice } from './device/browser'
import { isInShell } from './device/shell'
import { openPage, switchTab } from './frame'
import { followLink } from './frame/address'
import { returnFocus } from './frame/focus'
import { followHistory } from './frame/history'
import { ignoreSecondTaps } from './frame/secondTap'
import { showAfterSleep } from './frame/sleep'
import { installPages } from './frame/stack'
import { followTextSize } from './frame/textSize'
import { pages } from './pages'
import { startUp } from './startup'

async function start() {
  // What web views of phones without Google's store may lack: those aren't kept up to date.
  if (!Array.prototype.toSorted || !Array.prototype.findLast || !Object.hasOwn || !globalThis.structuredClone)
    await import('./device/olderWebView')
  installPages(pages)
  followTextSize()
  installDevice(
    isInShell
      ? (await import('./device/phone')).phoneDevice(push_config, chatApp)
      : browserDevice(push_config),
  )
  createApp(App).use(createPinia()).mount('#app')
  startUp()
  followHistory()
  returnFocus()
  ignoreSecondTaps()
  showAfterSleep()
  // An iPhone shows a press (`:active`) only where somebody listens for touches.
  document.body.addEventListener('touchstart', () => {}, { passive: true })
  void followLink(location.href)
}
void start()

// Tests open pages whose openers they don't care about, and fake what a browser lacks; no other build holds this.
if (import.meta.env.MODE === 'test') Object.assign(window, { openPage, switchTab, device })
