const address = /(?:https?:\/\/|(?<![\w@./-])www\.)(?:[\w\-.~:/?#@!$'()*+,=%[\]]|&amp;)*[\w/=#%+~-]/gi

/** Turns the web addresses in a message's text into links. */
export function linkAddresses(html: string): string {
  if (!/https?:|www\./i.test(html) || /<a\s/i.test(html))
    return html
  return html.split(/(<[^<>]*>)/).map((part, index) => index % 2 ? part : part.replace(address, link)).join('')
}

function link(text: string): string {
  return `<a href="${/^http/i.test(text) ? '' : 'https://'}${text}">${text}</a>`
}
