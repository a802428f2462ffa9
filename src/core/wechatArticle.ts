/** The public host of official accounts' articles. */
const host = 'mp\\.weixin\\.qq\\.com'
const articleLink = new RegExp(`https?://${host}/s(?:/[\\w-]+|\\?[^\\s"']{1,2048})`, 'i')
const articleStart = new RegExp(`^\\s*https?://${host}/s(?:[/?]|\\s*$)`, 'i')

/** The first link to a public-account article in a text. */
export function findArticleLink(text: string): string {
  return articleLink.exec(text)?.[0] ?? ''
}

export function isArticleLink(text: string): boolean {
  return articleStart.test(text)
}
