import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import './base.css'
import { ws_config } from './common/config'
import { device, installDevice } from './device'
import { browserDevice } from './device/browser'
import { openPage, relaunch, switchTab } from './frame'
import { followHistory } from './frame/history'
import { ignoreSecondTaps } from './frame/secondTap'
import { installPages } from './frame/stack'
import { pages } from './pages'
import { startUp } from './startup'

installPages(pages)
installDevice(browserDevice(ws_config))
createApp(App).use(createPinia()).mount('#app')
startUp()
followHistory()
ignoreSecondTaps()
// An iPhone shows a press (`:active`) only where somebody listens for touches.
document.body.addEventListener('touchstart', () => {}, { passive: true })
void relaunch('pages/initPage')

// Tests open pages whose openers they don't care about, and fake what a browser lacks; no other build holds this.
if (import.meta.env.MODE === 'test') Object.assign(window, { openPage, switchTab, device })
