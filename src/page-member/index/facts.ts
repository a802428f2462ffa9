import { type ChatMessage, kinds } from '@/shared/chat'
import type { FactRow, MemberPerson, MemberProfile } from './member.dto'

const mostTags = 3
const occupations = ['职业', '身份角色']

const percent = (part: number, whole: number) => `${Math.round(part / whole * 100)}%`

/** How much of their private chat the member wrote, as far as this phone has kept it; empty when it has nothing. */
function shareInChat(uid: number, viewer: number, messages: ChatMessage[]): string {
  const spoken = messages.filter(message => Number(message.uid) && message.highmode !== kinds.system
    && message.special?.type !== 'revoked' && [uid, viewer].includes(Number(message.uid)))
  return spoken.length ? percent(spoken.filter(message => Number(message.uid) === uid).length, spoken.length) : ''
}

export function interactionRate({ uid, interaction_total_count: total = 0, interaction_peer_count: peer = 0, interactionRate: given = '--' }: MemberPerson, viewer: number, messages: ChatMessage[]): string {
  if (total > 0)
    return percent(peer, total)
  const known = uid && viewer ? shareInChat(uid, viewer, messages) : ''
  return known || (given === '--' ? given : `${given}%`)
}

/** Nothing where the server doesn't say. */
export function isVerified({ profiles }: MemberProfile): boolean | undefined {
  const fact = profiles.find(({ title }) => title === '实名认证')
  return fact && !(fact.value ?? '').includes('未')
}

/** One line below the member's name. What they do for a living is told by their tags. */
export function factOf({ title, value = '' }: FactRow, { occupation_tags = '' }: MemberPerson): { title: string, value: string } {
  if (!occupations.includes(title))
    return { title, value }
  const tags = occupation_tags.split(',').map(tag => tag.trim()).filter(Boolean).slice(0, mostTags)
  return { title: '身份角色', value: tags.join('、') || value }
}
