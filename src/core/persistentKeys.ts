const matchers = new Set<(key: string) => boolean>()

/** Names cache keys that survive when a new configuration clears the caches. */
export function keepOnReload(match: (key: string) => boolean) {
  matchers.add(match)
}

export function isKeptOnReload(key: string) {
  return [...matchers].some(match => match(key))
}
