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

/** ms in which even a slow phone has read its storage */
const STORAGE_TIME = 5000

keepSiteTime(siteConfig.timeZone)
restartForNewBuild()
registerAppPages()
void start()

// Within a function, since a top-level `await` would let WebKit use other modules before they have run.
async function start() {
  // An iPhone may freeze another tab in the middle of a transaction, which then holds the storage.
  const storageHint = setTimeout(() => {
    document.querySelector('#app')!.textContent = `请关闭 ${siteConfig.pageTitle} 的其他标签页，应用随后会自动打开。`
  }, STORAGE_TIME)
  await storageReady
  clearTimeout(storageHint)

  const app = createApp(isClosedScreen() ? ClosedScreen : App)
  app.use(pinia)
  registerComponents(app)
  if (!isFramedByItself())
    app.mount('#app')

  // Lets the next start work offline, and files arrive although a connection dies.
  if (import.meta.env.PROD)
    navigator.serviceWorker?.register('/worker.js').catch(console.warn)
}
