import { parseWechatContactCardPayload, type ContactCardPayload } from './contactCard'
import { looksLikeMiniProgramCodePayload, parseThirdPartyMiniProgramCodePayload, type ThirdPartyCodePayload } from './otherMiniProgram'
import { parseVelmoraMiniProgramCodePayload, type VelmoraCodePayload } from './ownCode'

export type ScannedCodeResult =
  | { type: 'velmora', payload: VelmoraCodePayload }
  | { type: 'wechat_contact_card', payload: ContactCardPayload }
  /** null when only the format of the text identifies it */
  | { type: 'third_party', payload: ThirdPartyCodePayload | null }
  | { type: 'unknown', payload: null }

/** The kind of a code by its text. One of the app's own codes within the text takes precedence. */
export function classifyMiniProgramCodePayload(text: unknown): ScannedCodeResult {
  const own = parseVelmoraMiniProgramCodePayload(text)
  if (own)
    return { type: 'velmora', payload: own }
  const card = parseWechatContactCardPayload(text)
  if (card)
    return { type: 'wechat_contact_card', payload: card }
  const other = parseThirdPartyMiniProgramCodePayload(text)
  return other || looksLikeMiniProgramCodePayload(text)
    ? { type: 'third_party', payload: other }
    : { type: 'unknown', payload: null }
}
