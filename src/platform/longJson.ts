import { yieldToBrowser, CHUNK_LENGTH } from './httpReply'

/**
 * Parses `{"name":[{…},{…}], …}` with a list of thousands piece by piece. Wherever a piece can be parsed by itself, it
 * ends between two rows: within a text or a row, something would still be open.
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
  // Whoever asked has work of its own with so much.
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
