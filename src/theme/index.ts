// Sheets and dialogs are everywhere. The list of styles that comes with a popup would add a whole font of icons,
// and the first screen would wait for it.
import 'vant/es/style/base.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import './variables.css'
import './base.css'
import './surfaces.css'
import 'virtual:uno.css'
