export interface ArticleVideo {
  src: string
  poster: string
}

const isWebAddress = (address: string) => /^(?:https?:)?\/\/|^\//i.test(address)

/**
 * Takes the videos out of an article, which shows them above its text, and lets its pictures fit the screen. Nothing of
 * the parsed copy runs or loads; what comes back is still a stranger's HTML, for `RichText` alone.
 */
export function readArticle(content = ''): { html: string, videos: ArticleVideo[] } {
  const { body } = new DOMParser().parseFromString(content, 'text/html')
  const videos = [...body.querySelectorAll('video')].flatMap((video) => {
    const src = video.getAttribute('src') ?? video.querySelector('source[src]')?.getAttribute('src') ?? ''
    const poster = video.getAttribute('poster') ?? ''
    video.remove()
    return isWebAddress(src) ? [{ src, poster }] : []
  })
  for (const picture of body.querySelectorAll('img'))
    ['style', 'width', 'height'].forEach(name => picture.removeAttribute(name))
  return { html: body.innerHTML.trim(), videos }
}
