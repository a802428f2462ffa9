import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { findArticleLink, isArticleLink } from '@/core/wechatArticle'
import type { ChatMessage } from '@/shared/chat'
import { stripTags, unescapeHtml } from '@/shared/chat/markup'
import { isRecord } from '@/shared/values'
import { messageOf } from './messageOf'
import { postIntoChat } from './postIntoChat'

export { findArticleLink as extractWechatUrl, isArticleLink as isWechatArticleUrl }

/** The article's address if the message consists of nothing else; empty otherwise. */
export function normalizeWechatArticleUrlForShare(message: unknown): string {
  if (typeof message !== 'string')
    return ''
  const lines = unescapeHtml(message)
    .replace(/<br\s*(?:\/\s*)?>/gi, '\n')
    .replace(/<\/p>\s*<p(?:\s[^<>]*)?>/gi, '\n')
  const text = stripTags(lines).replaceAll('\uFEFF', '').trim()

  const link = findArticleLink(text)
  return text.replace(link, '').trim() ? '' : link
}

/**
 * Sends an article as a card. Resolves with the new message, or shows the server's error and resolves with undefined.
 */
export async function shareWechatArticleToChat(link: string, cid: number | string, type: string): Promise<ChatMessage | undefined> {
  const reply = await postIntoChat({ cid, type }, 'dialog/sharewxarticle', { url: link, cid, type }, { mask: true })
  if (core.isSuccess(reply))
    return messageOf(reply)
  core.report(reply)
}

/** Opens the page on which the member chooses the conversations for an article. */
export async function shareWechatArticleViaPicker(link: string): Promise<void> {
  const reply = await core.post<ServerReply>('dialog/sharewxarticle', { url: link }, { mask: true })
  if (core.isSuccess(reply) && isRecord(reply.message))
    core.navito('dialog/share', { mid: reply.message.id, spct: '[微信公众号]', fp: 'web' })
  else
    core.report(reply)
}
