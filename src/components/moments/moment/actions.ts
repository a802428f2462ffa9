import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { showActionSheet } from '@/platform/ui'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { signedIn } from '@/utils/signIn/signedIn'
import type { Moment, MomentComment } from './moment.dto'

interface PraiseReply extends ServerReply {
  /** "cancel" when the praise was taken back */
  action?: string
  /** the new count as text */
  html: string
}

/** Praises a moment or takes the praise back, and lets all that show it know. False when that failed, which the member has been told. */
export async function praiseMoment(moment: Moment): Promise<boolean> {
  if (!signedIn('该操作需要先登录，对方才知道是谁点了赞扬'))
    return false
  const reply = await core.post<PraiseReply>('album/praise', { aid: moment.id })
  const isCounted = reply.type === 'success'
  if (isCounted)
    emit('MomentChanged', { id: moment.id, ...praiseOf(moment, reply) })
  else
    core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
  return isCounted
}

function praiseOf({ pralog }: Moment, { action, html }: PraiseReply): Pick<Moment, 'praise' | 'praised' | 'pralog'> {
  const praised = action !== 'cancel'
  const { uid, nickname = '' } = core.userinfo
  const others = Object.entries(pralog ?? {}).filter(([key, praiser]) => key !== String(uid) && praiser?.uid)
  return { praised, praise: html, pralog: Object.fromEntries(praised ? [...others, [String(uid), { uid, nickname }]] : others) }
}

interface CommentPraise extends ServerReply {
  data?: { action: string, text: string }
}

/** Praises a comment or takes the praise back, and gives what has changed; nothing when that failed. */
export async function praiseComment(cid: number): Promise<Pick<MomentComment, 'praise' | 'praised'> | undefined> {
  if (!signedIn('该操作需要先登录，对方才知道是谁点了赞扬'))
    return
  const { type, data, message, redirect } = await core.get<CommentPraise>('comment/praise', { cid })
  if (type === 'success' && data)
    return { praised: data.action !== 'cancel', praise: data.text }
  core.toast(String(message ?? ''), redirect, type)
}

/** Whether the member may pass a moment on; says why not. */
export function mayForward({ status }: Moment, content = '该操作需要先登录'): boolean {
  if (!signedIn(content))
    return false
  if (status > 0)
    return true
  core.toast('该动态不可转发')
  return false
}

/** What a long press on a moment's text offers. True when the member wants to pass it on. */
export async function openTextMenu(content: string): Promise<boolean> {
  const text = htmlToPlainText(content)
  const choice = text ? await showActionSheet(['复制', '转发']) : undefined
  if (choice === 0)
    await core.copy(text, '已复制')
  return choice === 1
}

/** A text that is to be passed on by hand. */
export const copyToForward = (content: string) => core.copy(htmlToPlainText(content), '已复制，可粘贴转发')
