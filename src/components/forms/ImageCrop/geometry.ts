export interface Size { width: number, height: number }

/** How a picture lies under the frame: its scale, and how far its middle is from the frame's. */
export interface View { scale: number, x: number, y: number }

const MOST_ENLARGED = 8

const within = (value: number, limit: number) => Math.min(limit, Math.max(-limit, value))

/** The scale at which the picture just fills the frame. */
const coverScale = (picture: Size, frame: Size) => Math.max(frame.width / picture.width, frame.height / picture.height)

/** The nearest view that leaves no part of the frame empty. */
export function held(view: View, picture: Size, frame: Size): View {
  const cover = coverScale(picture, frame)
  const scale = Math.min(cover * MOST_ENLARGED, Math.max(cover, view.scale))
  return {
    scale,
    x: within(view.x, (picture.width * scale - frame.width) / 2),
    y: within(view.y, (picture.height * scale - frame.height) / 2),
  }
}

/** Scales around a point, given from the frame's middle, which stays where it is. */
export function zoomed(view: View, factor: number, point: { x: number, y: number }): View {
  return {
    scale: view.scale * factor,
    x: point.x - (point.x - view.x) * factor,
    y: point.y - (point.y - view.y) * factor,
  }
}

/** The part of the picture that lies in the frame, in the picture's own pixels. */
export function framed(view: View, picture: Size, frame: Size) {
  const width = frame.width / view.scale
  const height = frame.height / view.scale
  return {
    left: (picture.width - width) / 2 - view.x / view.scale,
    top: (picture.height - height) / 2 - view.y / view.scale,
    width,
    height,
  }
}

/** A size that a page gives; anything but a positive number counts as none. */
function given(size: unknown): number {
  const number = Number(size)
  return Number.isFinite(number) && number > 0 ? number : 0
}

const DEFAULT_WIDTH = 1024
const WIDEST = 2048

export function outputOf(cropWidth: unknown, cropHeight: unknown, outputWidth: unknown) {
  const width = given(cropWidth)
  const height = given(cropHeight)
  return {
    ratio: width && height ? width / height : 1,
    width: Math.min(WIDEST, Math.round(width || given(outputWidth) || DEFAULT_WIDTH)),
  }
}
