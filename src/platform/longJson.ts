import { yieldToBrowser, CHUNK_LENGTH } from './httpReply'

/**
 * Parses `{"name":[{…},{…}], …}` with thousands of rows in chunks. Each chunk ends at "},{". If that is within a text
 * or a nested list, the chunk isn't valid JSON and the whole text is parsed at once.
 */
export async function parseLongJson(text: string): Promise<unknown> {
  const [start, name] = /^\{"(\w+)":\[(?=\{)/.exec(text) ?? []
  if (!start || !name)
    return JSON.parse(text)

  const rows: unknown[] = []
  let from = start.length
  for (let end = from; (end = text.indexOf('},{"', end + CHUNK_LENGTH)) > 0;) {
    const piece = rowsOf(text.slice(from, end + 1))
    if (!piece)
      return JSON.parse(text)
    rows.push(...piece)
    from = end + 2
    await yieldToBrowser()
  }
  const last = JSON.parse(start + text.slice(from)) as Record<string, unknown[]>
  const whole = { ...last, [name]: [...rows, ...last[name] ?? []] }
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
