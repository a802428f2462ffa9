import type { ChatMessage } from '@/shared/chat'
import { kinds } from '@/shared/chat'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { isRecalled } from '@/shared/chat/forwardRules'
import { positiveInteger } from '@/shared/positiveInteger'
import { isTooLarge } from '@/utils/chat/markupSize'

interface Person {
  uid: number
  name: string
}

interface JoinTip {
  inviter?: Person
  invitee: Person
}

function linkedPeople(html: string): Person[] {
  if (isTooLarge(html))
    return []
  const links = new DOMParser().parseFromString(html, 'text/html').querySelectorAll('a[href]')
  return [...links].map(link => ({ name: link.textContent.trim(), uid: positiveInteger(/[?&]uid=(\d+)/.exec(link.getAttribute('href') ?? '')?.[1]) }))
}

/** The line has to name a member, because a group's welcome text may contain the same words. */
export function isGroupJoinNotice(message: ChatMessage): boolean {
  const { uid, gid, highmode, touid, invite_uid, message: html } = message
  const isLine = gid > 0 && (!uid || highmode === kinds.system) && !isRecalled(message)
  return isLine
    && /加入|进群|邀请/.test(htmlToPlainText(html).replace(/\s/g, ''))
    && (touid > 0 || !!invite_uid || linkedPeople(html).length > 0)
}

/**
 * Reads the new member and the inviter from the links, fields or text of the line. `nicknames` maps uids of inviters to
 * names.
 */
export function getGroupJoinTip({ message, touid, invite_uid, invite_nickname }: ChatMessage, nicknames: Map<number, string>): JoinTip {
  const people = linkedPeople(message)
  const [inviter, invitee] = people.length > 1 ? people : [undefined, people[0]]
  const text = htmlToPlainText(message).replace(/\s+/g, ' ')
  const name = invite_nickname?.trim() || (invite_uid && nicknames.get(invite_uid))
  return {
    inviter: inviter ?? (invite_uid && name ? { uid: invite_uid, name } : undefined),
    invitee: {
      uid: invitee?.uid || touid,
      name: invitee?.name || text.split(text.includes('加入') ? '加入' : '进群')[0]!.trim() || '某用户',
    },
  }
}
