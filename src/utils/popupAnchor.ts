interface AnchorRect {
  left: number
  top: number
  bottom: number
  width: number
}

interface AnchorScreen {
  windowHeight: number
  screenWidth?: number
  CustomBar?: number
  isH5?: boolean
}

interface AnchorOptions {
  popupWidth?: number
  /** an element closer to the top than this gets its popup below */
  topThreshold?: number
  bottomBias?: number
  flipBias?: number
}

export interface PopupAnchor {
  left: number
  /** from the bottom of the window to the bottom of the popup */
  bottom: number
  /** style class of a popup below its element */
  extra: 'popup' | ''
  /** px from the left of the window to the tip of the popup's pointer; without it, the pointer is in the middle */
  tip?: number
}

export const DEFAULT_POPUP_WIDTH = 160

/** Places a small menu centred above the pressed element, or below it near the top of the window. In pixels. */
export function computePopupAnchor(rect?: AnchorRect | null, screen?: AnchorScreen | null, options: AnchorOptions = {}): PopupAnchor {
  if (!rect || !screen)
    return { left: 0, bottom: 0, extra: '' }

  const { bottomBias = 15, flipBias = 110 } = options
  const popupWidth = options.popupWidth || DEFAULT_POPUP_WIDTH
  const centred = rect.left + rect.width / 2 - popupWidth / 2
  const left = Math.min(Math.max(centred, 0), Math.max((screen.screenWidth ?? 0) - popupWidth, 0))

  if (rect.top < (options.topThreshold || 60)) {
    const titleBar = screen.isH5 === false ? 20 : 0
    return { left, bottom: screen.windowHeight - rect.bottom - flipBias - titleBar, extra: 'popup' }
  }
  return { left, bottom: screen.windowHeight - rect.top - (screen.CustomBar ?? 0) + bottomBias, extra: '' }
}
