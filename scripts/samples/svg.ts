/**
 * Builds SVG markup as strings: a square document around a body, a gradient for its definitions,
 * and a shape drawn together with its mirror image.
 */
export function svg(size: number, body: string) {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 ${size} ${size}">${body}</svg>\n`
}

export function gradient(id: string, from: string, to: string) {
  return `<linearGradient id="${id}" x2="0.4" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`
}

/** Mirrors a shape at the middle line. */
export function both(middle: number, shape: string) {
  return `${shape}<g transform="matrix(-1 0 0 1 ${middle * 2} 0)">${shape}</g>`
}
