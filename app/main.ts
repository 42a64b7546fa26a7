import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import './base.css'
import { ws_config } from './common/config'
import { device, installDevice } from './device'
import { browserDevice } from './device/browser'
import { openPage, switchTab } from './frame'
import { followLink } from './frame/address'
import { followHistory } from './frame/history'
import { ignoreSecondTaps } from './frame/secondTap'
import { installPages } from './frame/stack'
import { followTextSize } from './frame/textSize'
import { pages } from './pages'
import { startUp } from './startup'

installPages(pages)
followTextSize()
installDevice(browserDevice(ws_config))
createApp(App).use(createPinia()).mount('#app')
startUp()
followHistory()
ignoreSecondTaps()
// An iPhone shows a press (`:active`) only where somebody listens for touches.
document.body.addEventListener('touchstart', () => {}, { passive: true })
void followLink(location.href)

// Tests open pages whose openers they don't care about, and fake what a browser lacks; no other build holds this.
if (import.meta.env.MODE === 'test') Object.assign(window, { openPage, switchTab, device })
