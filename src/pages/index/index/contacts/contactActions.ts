import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isLate } from '@/core/requestOrigin'
import { dial } from '@/platform/device'
import { kinds } from '@/shared/chat'
import type { ContactRow } from '@/shared/contactsCompact'
import { postIntoChat } from '@/utils/chat/postIntoChat'

export type ContactKind = 'phone' | 'wechat'

/** A friend with the contact data that the server has sent so far. */
export interface KnownContact extends ContactRow {
  mobile?: string
  phone?: string
  tel?: string
  wechat_qrcode?: string
}

interface ContactInfoReply extends ServerReply {
  contact_info?: string
  data?: { contact_info: string }
}

/** Whether a friend shares their number or WeChat account; decides the colour of the icon and the action of a tap. */
export function allows({ contact_status: status }: ContactRow, kind: ContactKind): boolean {
  return status[`${kind}_allowed`] === 1
}

export function openContact({ fuid }: ContactRow) {
  core.navito('member/index', { uid: fuid })
}

const busy = new Set<string>()
/** the contact that was tapped last; only this one is called or shown when the answer comes */
let latest = ''

/** Calls a friend or opens their WeChat card. If the friend doesn't share that, it sends a request for it. */
export async function useContact(row: KnownContact, kind: ContactKind): Promise<void> {
  const key = latest = `${kind}${row.fuid}`
  if (busy.has(key))
    return
  const isLatest = () => latest === key
  busy.add(key)
  try {
    await (!allows(row, kind) ? requestExchange(row.fuid, kind) : kind === 'phone' ? callFriend(row, isLatest) : addWechatFriend(row, isLatest))
  }
  finally {
    busy.delete(key)
  }
}

async function callFriend(row: KnownContact, isLatest: () => boolean) {
  row.mobile = row.mobile || row.phone || row.tel || await fetchContactInfo(row, 'phone')
  if (!isLatest())
    return
  if (!row.mobile)
    return core.toast('对方未设置手机号')
  const number = row.mobile.replace(/(?!^\+)\D/g, '')
  if (!number)
    core.toast('拨打电话失败')
  else if (!isLate())
    dial(number)
}

async function addWechatFriend(row: KnownContact, isLatest: () => boolean) {
  row.wechat_qrcode ||= await fetchContactInfo(row, 'wechat')
  if (!isLatest())
    return
  if (row.wechat_qrcode)
    core.navito('member/qrcode', { uid: row.fuid })
  else
    core.toast('对方未设置微信号')
}

async function fetchContactInfo({ fuid }: ContactRow, kind: ContactKind): Promise<string> {
  const reply = await core.get<ContactInfoReply | null>('contact/getContactInfo', { target_uid: fuid, exchange_type: kind })
  if (reply?.type && reply.type !== 'success') {
    core.toast(String(reply.message || '获取联系方式失败'))
    return ''
  }
  return reply?.contact_info || reply?.data?.contact_info || ''
}

async function requestExchange(uid: number, kind: ContactKind) {
  const reply = await postIntoChat({ type: 'normal', cid: uid }, 'contact/requestExchange', { target_uid: uid, exchange_type: kind }, { kind: kinds.exchangeRequest })
  if (core.isSuccess(reply))
    core.toast('互通请求已发送，请等待对方回复', undefined, 'success')
  else
    core.report(reply)
}
