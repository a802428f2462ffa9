export interface Size { width: number, height: number }

/** The position of a picture under the frame: its scale, and the distance of its centre from the centre of the frame in px. */
export interface View { scale: number, x: number, y: number }

/** relative to the scale at which the picture just fills the frame */
const MAX_ZOOM = 8

const clamp = (value: number, limit: number) => Math.min(limit, Math.max(-limit, value))

/** The scale at which the picture just fills the frame. */
const coverScale = (picture: Size, frame: Size) => Math.max(frame.width / picture.width, frame.height / picture.height)

/** The nearest view that leaves no part of the frame empty. */
export function clampView(view: View, picture: Size, frame: Size): View {
  const cover = coverScale(picture, frame)
  const scale = Math.min(cover * MAX_ZOOM, Math.max(cover, view.scale))
  return {
    scale,
    x: clamp(view.x, (picture.width * scale - frame.width) / 2),
    y: clamp(view.y, (picture.height * scale - frame.height) / 2),
  }
}

/** Zooms around a point, which is given relative to the centre of the frame and keeps its place. */
export function zoomView(view: View, factor: number, point: { x: number, y: number }): View {
  return {
    scale: view.scale * factor,
    x: point.x - (point.x - view.x) * factor,
    y: point.y - (point.y - view.y) * factor,
  }
}

/** The part of the picture that lies in the frame, in the picture's own pixels. */
export function visiblePart(view: View, picture: Size, frame: Size) {
  const width = frame.width / view.scale
  const height = frame.height / view.scale
  return {
    left: (picture.width - width) / 2 - view.x / view.scale,
    top: (picture.height - height) / 2 - view.y / view.scale,
    width,
    height,
  }
}

/** Returns 0 for anything but a positive number. */
function positiveSize(size: unknown): number {
  const number = Number(size)
  return Number.isFinite(number) && number > 0 ? number : 0
}

const DEFAULT_WIDTH = 1024
const MAX_WIDTH = 2048

export function outputOf(cropWidth: unknown, cropHeight: unknown, outputWidth: unknown) {
  const width = positiveSize(cropWidth)
  const height = positiveSize(cropHeight)
  return {
    ratio: width && height ? width / height : 1,
    width: Math.min(MAX_WIDTH, Math.round(width || positiveSize(outputWidth) || DEFAULT_WIDTH)),
  }
}
