/*
 * Finds sensitive words in published messages, moments and comments, and keeps both versions of
 * each flagged text so that a reviewer can choose between them. Sent messages arrive through the
 * messageSent event, and other texts through direct calls of checkText. The same showVersion
 * publishes the filtered version at once for clear violations and later applies the reviewer's
 * decision. For the review list, textRecord combines the stored entry with its author and a link
 * to where the text appeared.
 */
import type { DetectTextRecord } from '../../src/pages/detect/index/detect.dto'
import { kinds } from '../../src/shared/chat'
import { isRecalled } from '../../src/shared/chat/forwardRules'
import type { Data } from '../base/database'
import { now, timeText } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import { chatMessage, messageSent, nameFor } from '../chat/messages'
import { replaceMessageText } from '../chat/messageUpdates'
import { comments } from '../data/comments'
import { messages, participants } from '../data/conversations'
import { findGroup } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { type FlaggedText, flaggedTexts } from '../data/moderation'
import { moments } from '../data/moments'
import { findSensitive } from '../data/sensitiveWords'
import { authorOf, commentSource } from './authors'

type Published = Pick<FlaggedText, 'source' | 'aid' | 'uid' | 'input'>

/**
 * Flags a published text for review if it contains sensitive words. If they are certainly a violation, the filtered
 * version is published immediately.
 */
export function checkText(data: Data, text: Published) {
  const found = findSensitive(text.input)
  if (!found)
    return
  const flagged = data.add(flaggedTexts, { ...text, ...found, addtime: now() })
  // The entry stays open even when the filtered version is published right away, so the reviewer
  // can still restore the original.
  if (!found.isSuspicion)
    showVersion(data, flagged, 'filtered')
}

messageSent.on((data, { message: { id, uid, highmode, message } }) => {
  // Other kinds of messages are not checked for words.
  if (highmode === kinds.text || highmode === kinds.plain)
    checkText(data, { source: 'message', aid: id, uid, input: message })
})

/** Publishes the original (`input`) or the filtered version of a text, unless the text has changed meanwhile. */
export function showVersion(data: Data, { source, aid, ...text }: FlaggedText, version: 'input' | 'filtered') {
  // The version being replaced serves as a condition: a moment or comment changes only while its
  // content still equals it. Confirming a text that was filtered at once therefore matches nothing
  // and leaves it as it is.
  const from = text[version === 'input' ? 'filtered' : 'input']
  const to = text[version]
  if (source === 'message')
    replaceMessageText(data, aid, from, to)
  else if (source === 'album')
    data.change(moments, { id: aid, content: from }, { content: to })
  else
    data.change(comments, { id: aid, content: from }, { content: to })
}

type Source = Pick<DetectTextRecord, 'sourceName' | 'url' | 'raw'>

function messageSource(data: Data, me: Member, { aid }: FlaggedText): Source {
  const message = data.find(messages, { id: aid })
  // The reviewer's own side of the conversation is preferred because only that one can be opened.
  // Failing that, any participant's side will do to tell the type and render the message.
  const own = message && data.find(participants, { key: message.key, uid: me.uid })
  const participant = own ?? (message && data.find(participants, { key: message.key }))
  // A message that is gone or recalled yields a placeholder with id 0, so its content isn't shown
  // in the source.
  if (!message || !participant || isRecalled(message))
    return { sourceName: '聊天', url: '', raw: { id: 0 } }
  const { type, cid } = participant
  const group = type === 'group' ? findGroup(data, cid) : undefined
  const sender = findMember(data, message.uid)
  const by = { nickname: sender ? nameFor(data, me, sender, group?.id) : '', avatar: sender?.avatar ?? '' }
  return {
    sourceName: group?.name ?? '私聊',
    // Reviewers can only open their own conversations.
    url: own ? `dialog/index?cid=${cid}&type=${type}` : '',
    raw: { ...chatMessage(message, participant, by, 0), chatid: cid },
  }
}

function sourceOf(data: Data, me: Member, text: FlaggedText): Source {
  if (text.source === 'message')
    return messageSource(data, me, text)
  // The link stays empty once the moment no longer exists.
  if (text.source === 'album')
    return { sourceName: '动态', url: data.count(moments, { id: text.aid }) ? `album/detail?aid=${text.aid}` : '' }
  const comment = data.find(comments, { id: text.aid })
  return { sourceName: '评论', url: comment ? commentSource(data, comment).sourceUrl : '' }
}

export function textRecord(data: Data, me: Member, text: FlaggedText): DetectTextRecord {
  const { id, uid, source, label, isSuspicion, status, addtime } = text
  // Comments are stored as plain text and need escaping for display; messages and moments already
  // hold HTML, which escaping would show as visible tags.
  const [input, filtration] = [text.input, text.filtered].map(words => source === 'comment' ? escapeText(words) : words) as [string, string]
  return {
    id,
    ...authorOf(data, me, uid),
    datetime: timeText(addtime),
    sourceType: source,
    ...sourceOf(data, me, text),
    Result: isSuspicion ? 2 : 1,
    LabelName: label,
    status,
    input,
    filtration,
  }
}
