import { createPinia } from 'pinia'
import { createApp } from 'vue'
import './theme'
import App from './App.vue'
import { registerComponents } from './components'
import { swallowToldFailures } from './core/calls'
import { registerAppPages } from './pages'
import { openStorage } from './platform/storage'

swallowToldFailures()
registerAppPages()
await openStorage()

const app = createApp(App)
app.use(createPinia())
registerComponents(app)
app.mount('#app')
