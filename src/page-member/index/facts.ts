import { type ChatMessage, kinds } from '@/shared/chat'
import type { FactRow, MemberPerson, MemberProfile } from './member.dto'

const MAX_TAGS = 3
const occupations = ['职业', '身份角色']

const percent = (part: number, whole: number) => `${Math.round(part / whole * 100)}%`

/** The member's share of the messages in the private chat as stored on this phone; empty if there are none. */
function shareInChat(uid: number, viewer: number, messages: ChatMessage[]): string {
  const counted = messages.filter(message => Number(message.uid) && message.highmode !== kinds.system
    && message.special?.type !== 'revoked' && [uid, viewer].includes(Number(message.uid)))
  return counted.length ? percent(counted.filter(message => Number(message.uid) === uid).length, counted.length) : ''
}

export function interactionRate({ uid, interaction_total_count: total = 0, interaction_peer_count: peer = 0, interactionRate: given = '--' }: MemberPerson, viewer: number, messages: ChatMessage[]): string {
  if (total > 0)
    return percent(peer, total)
  const known = uid && viewer ? shareInChat(uid, viewer, messages) : ''
  return known || (given && given !== '--' ? `${given}%` : '--')
}

/** Undefined if the server doesn't tell. */
export function isVerified({ profiles }: MemberProfile): boolean | undefined {
  const fact = profiles.find(({ title }) => title === '实名认证')
  return fact && !(fact.value ?? '').includes('未')
}

/** A line below the member's name. For the occupation, it shows the member's tags. */
export function factOf({ title, value = '' }: FactRow, { occupation_tags = '' }: MemberPerson): { title: string, value: string } {
  if (!occupations.includes(title))
    return { title, value }
  const tags = occupation_tags.split(',').map(tag => tag.trim()).filter(Boolean).slice(0, MAX_TAGS)
  return { title: '身份角色', value: tags.join('、') || value }
}
