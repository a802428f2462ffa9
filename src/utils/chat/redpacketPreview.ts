/*
 * Builds the texts for red packets in the conversation list and in a chat, and decides whether a
 * preview is shown in red. A notice that a packet was opened arrives as a prefixed line with an
 * encoded record, which is parsed into a GrabRecord and then worded from the viewer's side. Group
 * notices between other members are held back in both places: the chat gets undefined, the list an
 * empty string.
 */
import { decoded } from '@/platform/decoded'
import type { ChatMessage, MessageSpecial } from '@/shared/chat'
import { unescapeHtml } from '@/shared/chat/markup'
import { isRecord, parseRecord, textOf, toInteger } from '@/shared/values'
import { packetName } from '@/utils/money/redpacket'
import type { GrabRecord } from './chat.dto'

/**
 * Previews are written with this tag and also recognised by it, so a ready preview with a
 * different tag would no longer turn red.
 */
const PREVIEW_TAG = '【Orvane红包】'
const DEFAULT_REMARK = '恭喜发财，大吉大利'
const GRAB_PREFIX = 'RP_GRAB:'

type Special = Partial<MessageSpecial> | null | undefined

function redpacketOf(special: Special): Record<string, unknown> | undefined {
  return special?.type === 'redpacket' && isRecord(special.value) ? special.value : undefined
}

export function redpacketRemark(remark: unknown): string {
  const text = textOf(remark)
  // Trimming only serves the check for blanks; a remark such as ' 早安 ' keeps its spaces.
  return text.trim() ? text : DEFAULT_REMARK
}

const preview = (remark: unknown) => `${PREVIEW_TAG}"${redpacketRemark(remark)}"`

/** The text of a red packet in the conversation list; empty for other messages. */
export function formatRedpacketSimpleContent(special: Special): string {
  const packet = redpacketOf(special)
  return packet ? preview(packet.remark) : ''
}

export function isRedpacketUnclaimed(special: Special): boolean {
  const packet = redpacketOf(special)
  // Tests for truthiness, so the flag has to be a boolean or a number by now: the string '0' would
  // count as claimed.
  return packet !== undefined && !packet.grabed
}

export function inferRedpacketPreviewRed(text: unknown): boolean {
  const line = textOf(text).trim()
  return line.startsWith(PREVIEW_TAG) && !/已领取|已领完/.test(line)
}

/** Whether a conversation's preview is shown in red, because it has an unopened red packet. */
export function resolveMessagePreviewRed(event: { redpacketUnclaimed?: unknown, raw?: Partial<ChatMessage> | null } | null | undefined, text: unknown): boolean {
  // A flag in the event wins even when it is false, then the state in the message counts. The text
  // is the last resort, as it shows a claim only by its wording.
  if (typeof event?.redpacketUnclaimed === 'boolean')
    return event.redpacketUnclaimed
  if (event?.raw?.special?.type === 'redpacket')
    return isRedpacketUnclaimed(event.raw.special)
  return inferRedpacketPreviewRed(text)
}

function cleanName(name: unknown): string {
  const text = textOf(name).trim()
  // Percent sequences are decoded only where one occurs, so a name like "50%" is left alone.
  // Entities come afterwards.
  return unescapeHtml(/%[\da-f]{2}/i.test(text) ? decoded(text) : text).trim()
}

export const isGrabLine = (text: unknown): boolean => textOf(text).trim().startsWith(GRAB_PREFIX)

function parseGrabLine(text: unknown): GrabRecord | undefined {
  const line = textOf(text).trim()
  // The whole record is decoded before it is read as JSON. Names may be encoded once more inside
  // it, which cleanName handles.
  const record = isGrabLine(line) ? parseRecord(decoded(line.slice(GRAB_PREFIX.length))) : undefined
  return record && {
    rid: toInteger(record.rid),
    gid: toInteger(record.gid),
    su: toInteger(record.su),
    sn: cleanName(record.sn),
    ru: toInteger(record.ru),
    rn: cleanName(record.rn),
    asset: textOf(record.asset),
  }
}

function grabText(grab: GrabRecord | undefined, viewer: number): string {
  // The check for a positive uid keeps an unknown member, 0, from being taken for a viewer who is
  // 0 as well.
  const nameFor = (uid: number, name: string) => uid > 0 && uid === viewer ? '你' : name
  const receiver = grab && nameFor(grab.ru, grab.rn)
  const sender = grab && nameFor(grab.su, grab.sn)
  if (!sender)
    return `${receiver || '有人'}领取了红包`
  return `${receiver || '有人'}领取了${sender}的红包`
}

/**
 * The line about an opened red packet in a chat. In a group it is undefined for all but the sender and the receiver.
 */
export function chatGrabLine({ message, gid }: Pick<ChatMessage, 'message' | 'gid'>, viewer: number): { text: string, rid: number } | undefined {
  const grab = parseGrabLine(message)
  // An unreadable line still gives an object, so callers can tell it from a hidden line, which is
  // undefined.
  if (!grab)
    return { text: '', rid: 0 }
  // The group comes from the message here; the list has only the text and takes it from the
  // record.
  if (gid > 0 && viewer > 0 && viewer !== grab.su && viewer !== grab.ru)
    return undefined
  const nameOf = (uid: number, name: string) => uid === viewer ? '你' : name || '用户'
  return { text: `${nameOf(grab.ru, grab.rn)}领取了${nameOf(grab.su, grab.sn)}的${packetName({ pay_asset: grab.asset })}`, rid: grab.rid }
}

/** The preview text in the conversation list; empty when a group's red packet was opened between other members. */
export function normalizeDialogRedpacketPreview(text: unknown, viewer: unknown): string {
  const line = textOf(text)
  const trimmed = line.trim()
  // A missing or non-numeric viewer becomes 0, which turns off the filter for groups and matches
  // nobody as 你.
  const uid = Number(viewer) || 0

  if (isGrabLine(trimmed)) {
    const grab = parseGrabLine(trimmed)
    const isOthers = grab !== undefined && grab.gid > 0 && uid > 0 && uid !== grab.su && uid !== grab.ru
    return isOthers ? '' : grabText(grab, uid)
  }

  if (trimmed.startsWith('[红包]')) {
    const remark = trimmed.slice('[红包]'.length).trim()
    // The standard phrase isn't a remark. Emptied, it makes the preview show the default one.
    return preview(remark === '发出了一个红包' ? '' : remark)
  }
  // Other texts go back untrimmed, exactly as they came.
  return line
}
