/*
 * Turns a request to share a moment into a chat message with a link card. `momentCard` needs a
 * signed-in member and loads the moment through `momentOf`, which throws if that member can't see
 * it. For a confidential moment, the text and pictures are withheld and the author's name and
 * avatar stand in.
 */
import type { MomentShareCard } from '../../src/components/moments/moment/moment.dto'
import { kinds } from '../../src/shared/chat'
import { plainText } from '../chat/chatHtml'
import type { NewMessage } from '../data/conversations'
import { findMember } from '../data/members'
import type { Call } from '../routing'
import { signedIn, text } from '../routing'
import { isConfidential, momentOf, momentUrl } from './moments'

const MAX_TITLE_LENGTH = 100

export const isMomentCard = ({ extra }: Call['params']) => text(extra) === 'share-moment-card' satisfies MomentShareCard['extra']

/** A card that links to a moment. Its content comes from the stored moment, not from the request. */
export function momentCard(call: Call): NewMessage {
  const { data, params } = call
  const me = signedIn(call)
  const moment = momentOf(call, params.albumId)
  const author = findMember(data, moment.uid)
  const momentNick = author?.nickname ?? ''
  const isShown = !isConfidential(moment, me)
  // The title falls back to the author's name for empty text too, and the cover falls back to the
  // poster if there are no pictures.
  const value = {
    style: 'large',
    type: '',
    title: (isShown && plainText(moment.content).slice(0, MAX_TITLE_LENGTH)) || `${momentNick}的动态`,
    desc: `来自${momentNick}的精彩分享`,
    cover: isShown ? moment.pics[0] ?? moment.poster : author?.avatar ?? '',
    page: momentUrl(moment.id),
    url: '',
    extra: 'share-moment-card',
    fromUser: me.nickname,
    momentNick,
    albumId: moment.id,
    pics: JSON.stringify(isShown ? moment.pics : []),
  }
  return { highmode: kinds.linkCard, message: '', special: { type: 'shareinfo', value, simpleContent: '[动态]' } }
}
