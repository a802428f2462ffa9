const address = /(?:https?:\/\/|(?<![\w@./-])www\.)(?:[\w\-.~:/?#@!$'()*+,=%[\]]|&amp;)*[\w/=#%+~-]/gi

/** Makes links of the web addresses that stand in a message's text. */
export function linkAddresses(html: string): string {
  if (!/https?:|www\./i.test(html) || /<a\s/i.test(html))
    return html
  return html.split(/(<[^<>]*>)/).map((part, index) => index % 2 ? part : part.replace(address, link)).join('')
}

function link(text: string): string {
  return `<a href="${/^http/i.test(text) ? '' : 'https://'}${text}">${text}</a>`
}
