/** A "www." within a word or another address is matched with the character before it, and stays as it is. */
const address = /([\w@./-]www\.)|(?:https?:\/\/|www\.)(?:[\w\-.~:/?#@!$'()*+,=%[\]]|&amp;)*[\w/=#%+~-]/gi

const MAX_LINKS = 200

/** Turns the web addresses in a message's text into links. */
export function linkAddresses(html: string): string {
  if (!/https?:|www\./i.test(html) || /<a\s/i.test(html))
    return html
  let links = 0
  const link = (text: string, inWord?: string) =>
    inWord ?? (links++ < MAX_LINKS ? `<a href="${/^http/i.test(text) ? '' : 'https://'}${text}">${text}</a>` : text)
  return html.split(/(<[^<>]*>)/).map((part, index) => index % 2 ? part : part.replace(address, link)).join('')
}
