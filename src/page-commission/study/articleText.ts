import { isTooLarge } from '@/utils/chat/markupSize'

interface ArticleVideo {
  src: string
  poster: string
}

const isWebAddress = (address: string) => /^(?:https?:)?\/\/|^\//i.test(address)

/**
 * Separates the videos of an article, which are shown above its text, and removes the fixed sizes of its pictures.
 * Parsing neither runs scripts nor loads anything. The returned HTML isn't sanitized: pass it to `RichText` only.
 */
export function readArticle(content = ''): { html: string, videos: ArticleVideo[] } {
  if (isTooLarge(content))
    return { html: content, videos: [] }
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
