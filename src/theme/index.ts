// Popups are used everywhere, so their style sheet belongs to the start. It is imported without its dependencies, which
// include a whole icon font that would delay the first screen.
import 'vant/es/style/base.css'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import './variables.css'
import './base.css'
import './surfaces.css'
import 'virtual:uno.css'
