const articleLink = /https?:\/\/mp\.weixin\.qq\.com\/s(?:\/[\w-]+|\?[^\s"']+)/i

/** The first link to a public-account article in a text that another app shared. */
export function findArticleLink(text: string): string {
  return articleLink.exec(text)?.[0] ?? ''
}
