const address = /https?:\/\/(?:[\w\-.~:/?#@!$'()*+,=%[\]]|&amp;)*[\w/=#%+~-]/gi

/** Makes links of the web addresses that stand in a message's text. */
export function linkAddresses(html: string): string {
  if (!/https?:/i.test(html) || /<a\s/i.test(html))
    return html
  return html.split(/(<[^<>]*>)/).map((part, index) => index % 2 ? part : part.replace(address, '<a href="$&">$&</a>')).join('')
}
