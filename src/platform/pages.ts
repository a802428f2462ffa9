export { onAppHide, onAppShow } from './pages/appVisibility'
export { useFrameHistory } from './pages/browserHistory'
export {
  onBackPress,
  onClose,
  onHide,
  onLoad,
  onMenuButton,
  onPageScroll,
  onPullDownRefresh,
  onReachBottom,
  onShow,
  onUnload,
  usePage,
  type PageHandle,
} from './pages/hooks'
export { cancelLeaving, leaveLater } from './pages/leaving'
export { watchBottom } from './pages/reachBottom'
export { findPage, PageFailed, preparePage, registerPages, type PageSettings } from './pages/registry'
export { closeCovered, endErrands, goBack, goHome, onceOnTop, openPage, pageStack, pressBack, topPage, type OpenMode, type OpenPage } from './pages/stack'
export { usePullDown } from './pages/usePullDown'
