import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { showActionSheet } from '@/platform/ui'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { toggle } from '@/utils/requests/toggle'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import { announceMoment } from './changes'
import type { Moment, MomentComment } from './moment.dto'

interface PraiseReply extends ServerReply {
  /** "cancel" when the like was withdrawn */
  action?: string
  /** the new number of likes as text */
  html: string
}

/**
 * Likes a moment or withdraws the like, and updates the moment wherever it is shown. Returns false on failure, after
 * telling the member.
 */
export async function praiseMoment(moment: Moment): Promise<boolean> {
  if (!requireSignIn('该操作需要先登录，对方才知道是谁点了赞扬'))
    return false
  const { id: aid, praised: isOn } = moment
  const reply = await toggle<PraiseReply>('album/praise', { aid }, { method: 'post', isOn, load: () => loadPraise(aid) })
  if (!reply)
    return true
  const isCounted = reply.type === 'success'
  if (isCounted)
    emit('MomentChanged', { id: moment.id, ...praiseOf(moment, reply) })
  else
    core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
  return isCounted
}

async function loadPraise(aid: number): Promise<boolean | undefined> {
  const { album } = await core.get<{ album?: Moment }>('album/detail', { aid }, { quiet: true })
  if (album)
    announceMoment(album)
  return album?.praised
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

/**
 * Likes a comment or withdraws the like. Returns the changed fields; undefined on failure, after telling the member.
 * `load` loads the comments, at least back to this one.
 */
export async function praiseComment({ id, praised: isOn }: MomentComment, load: () => Promise<MomentComment[] | undefined>): Promise<Pick<MomentComment, 'praise' | 'praised'> | undefined> {
  if (!requireSignIn('该操作需要先登录，对方才知道是谁点了赞扬'))
    return
  let stored: MomentComment | undefined
  const reply = await toggle<CommentPraise>('comment/praise', { cid: id }, {
    isOn,
    async load() {
      stored = (await load())?.find(comment => comment.id === id)
      return stored?.praised
    },
  })
  if (!reply)
    return stored && { praised: stored.praised, praise: stored.praise }
  const { type, data, message, redirect } = reply
  if (type === 'success' && data)
    return { praised: data.action !== 'cancel', praise: data.text }
  core.toast(String(message ?? ''), redirect, type)
}

/** Whether the member may forward a moment. If not, a message says why. */
export function mayForward({ status }: Moment, content = '该操作需要先登录'): boolean {
  if (!requireSignIn(content))
    return false
  if (status > 0)
    return true
  core.toast('该动态不可转发')
  return false
}

/** The menu for a long press on a moment's text. Returns true if the member wants to forward the moment. */
export async function openTextMenu(content: string): Promise<boolean> {
  const text = htmlToPlainText(content)
  const choice = text ? await showActionSheet(['复制', '转发']) : undefined
  if (choice === 0)
    await core.copy(text, '已复制')
  return choice === 1
}

/** Copies a text, so that the member can paste it elsewhere. */
export const copyToForward = (content: string) => core.copy(htmlToPlainText(content), '已复制，可粘贴转发')
