import type { ChatMessage, MessageSpecial } from '@/shared/chat'
import { isRecord, parseRecord } from '@/shared/values'
import { decoded } from '@/platform/decoded'
import { packetWord } from '@/utils/money/redpacket'
import { unescapeHtml } from '@/shared/chat/markup'
import type { GrabRecord } from './chat.dto'

const previewTag = '【Orvane红包】'
const defaultRemark = '恭喜发财，大吉大利'
const grabPrefix = 'RP_GRAB:'

type Special = Partial<MessageSpecial> | null | undefined

function redpacketOf(special: Special): Record<string, unknown> | undefined {
  return special?.type === 'redpacket' && isRecord(special.value) ? special.value : undefined
}

export function redpacketRemark(remark: unknown): string {
  const text = String(remark ?? '')
  return text.trim() ? text : defaultRemark
}

const preview = (remark: unknown) => `${previewTag}"${redpacketRemark(remark)}"`

/** The text of a red packet in the conversation list; empty for other messages. */
export function formatRedpacketSimpleContent(special: Special): string {
  const packet = redpacketOf(special)
  return packet ? preview(packet.remark) : ''
}

export function isRedpacketUnclaimed(special: Special): boolean {
  const packet = redpacketOf(special)
  return packet !== undefined && !packet.grabed
}

export function inferRedpacketPreviewRed(text: unknown): boolean {
  const line = String(text ?? '').trim()
  return line.startsWith(previewTag) && !/已领取|已领完/.test(line)
}

/** Whether a conversation's preview stands out in red: a red packet waits in it. */
export function resolveMessagePreviewRed(event: { redpacketUnclaimed?: unknown, raw?: Partial<ChatMessage> | null } | null | undefined, text: unknown): boolean {
  if (typeof event?.redpacketUnclaimed === 'boolean')
    return event.redpacketUnclaimed
  if (event?.raw?.special?.type === 'redpacket')
    return isRedpacketUnclaimed(event.raw.special)
  return inferRedpacketPreviewRed(text)
}

function cleanName(name: unknown): string {
  const text = String(name ?? '').trim()
  return unescapeHtml(/%[\da-f]{2}/i.test(text) ? decoded(text) : text).trim()
}

export const isGrabLine = (text: unknown): boolean => String(text ?? '').trim().startsWith(grabPrefix)

function parseGrabLine(text: unknown): GrabRecord | undefined {
  const line = String(text ?? '').trim()
  const record = isGrabLine(line) ? parseRecord(decoded(line.slice(grabPrefix.length))) : undefined
  return record && {
    rid: Number(record.rid) || 0,
    gid: Number(record.gid) || 0,
    su: Number(record.su) || 0,
    sn: cleanName(record.sn),
    ru: Number(record.ru) || 0,
    rn: cleanName(record.rn),
    asset: record.asset === undefined ? undefined : String(record.asset),
  }
}

function grabText(grab: GrabRecord | undefined, viewer: number): string {
  const nameFor = (uid: number, name: string) => uid > 0 && uid === viewer ? '你' : name
  const receiver = grab && nameFor(grab.ru, grab.rn)
  const sender = grab && nameFor(grab.su, grab.sn)
  if (!sender)
    return `${receiver || '有人'}领取了红包`
  return `${receiver || '有人'}领取了${sender}的红包`
}

/** The line between the messages of a chat; nothing when a group's packet concerns two others. */
export function chatGrabLine({ message, gid }: Pick<ChatMessage, 'message' | 'gid'>, viewer: number): { text: string, rid: number } | undefined {
  const grab = parseGrabLine(message)
  if (!grab)
    return { text: '', rid: 0 }
  if (gid > 0 && viewer > 0 && viewer !== grab.su && viewer !== grab.ru)
    return undefined
  const nameOf = (uid: number, name: string) => uid === viewer ? '你' : name || '用户'
  return { text: `${nameOf(grab.ru, grab.rn)}领取了${nameOf(grab.su, grab.sn)}的${packetWord({ pay_asset: grab.asset })}`, rid: grab.rid }
}

/** What the conversation list shows for a preview; empty for what doesn't concern the member. */
export function normalizeDialogRedpacketPreview(text: unknown, viewer: unknown): string {
  const line = String(text ?? '')
  const trimmed = line.trim()
  const uid = Number(viewer) || 0

  if (isGrabLine(trimmed)) {
    const grab = parseGrabLine(trimmed)
    const isOthers = grab !== undefined && grab.gid > 0 && uid > 0 && uid !== grab.su && uid !== grab.ru
    return isOthers ? '' : grabText(grab, uid)
  }

  if (trimmed.startsWith('[红包]')) {
    const remark = trimmed.slice('[红包]'.length).trim()
    return preview(remark === '发出了一个红包' ? '' : remark)
  }
  return line
}
