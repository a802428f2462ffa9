import './variables.css'
import './base.css'
import './surfaces.css'
import 'virtual:uno.css'
