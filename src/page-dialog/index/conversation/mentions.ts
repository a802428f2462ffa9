export const everyone = { uid: -1, nickname: '所有人' }

/**
 * The uids of the members whom a text mentions with "@". `people` maps names to uids; the longest matching name wins.
 */
export function mentionedIn(text: string, people: Map<string, number>): number[] {
  if (!text.includes('@'))
    return []
  const names = [...people.keys()].filter(Boolean).sort((one, other) => other.length - one.length)
  const found = new Set<number>()
  for (const part of text.split('@').slice(1)) {
    const name = names.find(name => part.startsWith(name))
    if (name)
      found.add(people.get(name)!)
  }
  return [...found]
}

/** The `at` field of a message. */
export function mentionsText(uids: number[]): string {
  return uids.includes(everyone.uid) ? 'all' : uids.join(',')
}
