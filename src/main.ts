import { createApp } from 'vue'
import './theme'
import App from './App.vue'
import { storageReady } from './bootstrap'
import ClosedScreen from './ClosedScreen.vue'
import { registerComponents } from './components'
import { registerAppPages } from './pages'
import { isClosedScreen, isFramedByItself } from './platform/launch'
import { restartForNewBuild } from './platform/newBuild'
import { keepSiteTime } from './shared/siteTime'
import { siteConfig } from './siteConfig'
import { pinia } from './store'

keepSiteTime(siteConfig.timeZone)
restartForNewBuild()
registerAppPages()
await storageReady

const app = createApp(isClosedScreen() ? ClosedScreen : App)
app.use(pinia)
registerComponents(app)
if (!isFramedByItself())
  app.mount('#app')

// Lets the next start work offline.
if (import.meta.env.PROD)
  navigator.serviceWorker?.register('/worker.js').catch(console.warn)
