/*
 * Turns a function that gives the colour of each pixel into a complete PNG in a "data:" address.
 * Rows are filtered into one buffer, which is then compressed and wrapped in chunks behind the
 * signature. The whole picture is held in memory.
 */
import { crc32, deflateSync } from 'node:zlib'

/** Red, green, blue and opacity, each 0 to 255. */
export type Pixel = readonly [number, number, number, number]

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A])
const BYTES = 4

/** "Up": each row holds the differences to the one above, which soft pictures compress well with. */
const FILTER = 2

/**
 * The length counts only the data, while the checksum covers the type as well.
 */
function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const checksum = Buffer.alloc(4)
  checksum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, checksum])
}

function header(width: number, height: number): Buffer {
  const data = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0])
  data.writeUInt32BE(width, 0)
  data.writeUInt32BE(height, 4)
  return data
}

/** A PNG picture as a "data:" address. */
export function drawPng(width: number, height: number, pixelAt: (x: number, y: number) => Pixel): string {
  const rowLength = width * BYTES
  const rows = Buffer.alloc((rowLength + 1) * height)
  // Starts as zeros, which the format assumes above the first row.
  const above = Buffer.alloc(rowLength)
  let at = 0
  for (let y = 0; y < height; y++) {
    rows[at++] = FILTER
    for (let x = 0; x < rowLength; x += BYTES) {
      const pixel = pixelAt(x / BYTES, y)
      for (let part = 0; part < BYTES; part++) {
        const byte = pixel[part] ?? 0
        // Reads the byte above before the next line overwrites it. Differences wrap at 256: 10
        // below 250 is stored as 16, and 250 + 16 wraps back to 10.
        rows[at++] = byte - (above[x + part] ?? 0)
        above[x + part] = byte
      }
    }
  }
  const file = Buffer.concat([SIGNATURE, chunk('IHDR', header(width, height)), chunk('IDAT', deflateSync(rows)), chunk('IEND', Buffer.alloc(0))])
  return `data:image/png;base64,${file.toString('base64')}`
}
