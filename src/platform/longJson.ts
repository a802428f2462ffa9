import { textOf } from './httpReply'
import { timeSlices, yieldToBrowser } from './timeSlices'

/** Up to the first row of a list, which only simple values may precede. */
const LIST_START = /^\{(?:"\w+":(?:[\w.-]+|"[^"\\]*"),)*"(\w+)":\[(?=\{)/

/**
 * Parses `{"name":[{…},{…}], …}` with thousands of rows in pieces, without ever building its whole text. Each piece
 * ends at "},{". If that is within a text or a nested list, the piece isn't valid JSON and the whole text is parsed at
 * once.
 */
export async function parseLongJson(chunks: Uint8Array[]): Promise<unknown> {
  const decoder = new TextDecoder()
  const first = decoder.decode(chunks[0], { stream: true })
  const [start, name] = LIST_START.exec(first) ?? []
  if (!start || !name)
    return JSON.parse(textOf(chunks))

  const pause = timeSlices()
  const rows: unknown[] = []
  let rest = first.slice(start.length)
  for (const chunk of chunks.slice(1)) {
    const end = rest.lastIndexOf('},{"')
    if (end > 0) {
      const piece = rowsOf(rest.slice(0, end + 1))
      if (!piece)
        return JSON.parse(textOf(chunks))
      rows.push(...piece)
      rest = rest.slice(end + 2)
    }
    rest += decoder.decode(chunk, { stream: true })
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
