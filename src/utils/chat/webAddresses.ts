/** A "www." within a word or another address is matched with the character before it, and stays as it is. */
const address = /([\w@./-]www\.)|(?:https?:\/\/|www\.)(?:[\w\-.~:/?#@!$'()*+,=%[\]]|&amp;)*[\w/=#%+~-]/gi

/** Turns the web addresses in a message's text into links. */
export function linkAddresses(html: string): string {
  if (!/https?:|www\./i.test(html) || /<a\s/i.test(html))
    return html
  return html.split(/(<[^<>]*>)/).map((part, index) => index % 2 ? part : part.replace(address, link)).join('')
}

function link(text: string, inWord?: string): string {
  return inWord ?? `<a href="${/^http/i.test(text) ? '' : 'https://'}${text}">${text}</a>`
}
