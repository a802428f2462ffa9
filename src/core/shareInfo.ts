/** A link to share, as pages build it from the `shareinfo` of a reply. */
export interface ShareInfo {
  title: string
  url: string
  cover: string
  summary: string
  /** of a group's card */
  memberAvatars?: string[]
}

export function initshare(title: string, url: string, cover = '', summary = ''): ShareInfo {
  return { title, url, cover, summary }
}
