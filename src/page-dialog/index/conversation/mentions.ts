export interface Mention {
  uid: number
  nickname: string
}

export const everyone: Mention = { uid: -1, nickname: '所有人' }

/**
 * The selected members whose "@name" is still in the text. Each "@name" counts once, since two members may have the same
 * name.
 */
export function mentionedIn(text: string, selected: Mention[]): Mention[] {
  const found = new Set<Mention>()
  let rest = text
  // "@老胡修车" doesn't mention 老胡.
  for (const mention of [...selected].sort((one, other) => other.nickname.length - one.nickname.length)) {
    const before = rest
    rest = rest.replace(`@${mention.nickname}`, '\n')
    if (rest !== before)
      found.add(mention)
  }
  return selected.filter(mention => found.has(mention))
}

/** The `at` field of a message. */
export function mentionsText(mentions: Mention[]): string {
  const uids = new Set(mentions.map(({ uid }) => uid))
  return uids.has(everyone.uid) ? 'all' : [...uids].join(',')
}
