import { textOf } from './httpReply'
import { timeSlices, yieldToBrowser } from './timeSlices'

/** bytes that are decoded and parsed at once */
export const CHUNK_LENGTH = 50_000

/** Up to the first row of a list, which only simple values may precede. */
const LIST_START = /^\{(?:"\w+":(?:[\w.-]+|"[^"\\]*"),)*"(\w+)":\[(?=\{)/

/**
 * Parses `{"name":[{…},{…}], …}` with thousands of rows in chunks, without ever building its whole text, which alone
 * blocks a phone noticeably. Each chunk ends at "},{". If that is within a text or a nested list, the chunk isn't valid
 * JSON and the whole text is parsed at once.
 */
export async function parseLongJson(bytes: Uint8Array): Promise<unknown> {
  const decoder = new TextDecoder()
  const chunk = (at: number) => decoder.decode(bytes.subarray(at, at + CHUNK_LENGTH), { stream: at + CHUNK_LENGTH < bytes.length })
  const first = chunk(0)
  const [start, name] = LIST_START.exec(first) ?? []
  if (!start || !name)
    return JSON.parse(textOf(bytes))

  const pause = timeSlices()
  const rows: unknown[] = []
  let rest = first.slice(start.length)
  for (let at = CHUNK_LENGTH; at < bytes.length; at += CHUNK_LENGTH) {
    const end = rest.lastIndexOf('},{"')
    if (end > 0) {
      const piece = rowsOf(rest.slice(0, end + 1))
      if (!piece)
        return JSON.parse(textOf(bytes))
      rows.push(...piece)
      rest = rest.slice(end + 2)
    }
    rest += chunk(at)
    await pause()
  }
  const last = JSON.parse(start + rest) as Record<string, unknown[]>
  const whole = { ...last, [name]: rows.concat(last[name] ?? []) }
  // The caller will process all rows, so the browser gets time to draw first.
  await yieldToBrowser()
  return whole
}

function rowsOf(piece: string): unknown[] | undefined {
  try {
    return JSON.parse(`[${piece}]`) as unknown[]
  }
  catch {
    return undefined
  }
}
