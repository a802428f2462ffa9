/*
 * Fills the table of flagged texts by running the sample messages, moments and comments through
 * findSensitive, so that its rows point to content that other samples create. Texts of banned
 * messages are added by hand. What findSensitive does not report is dropped.
 */
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { flaggedTexts } from '../moderation'
import { findSensitive } from '../sensitiveWords'
import { sampleHistory } from './chatHistory'
import { sampleMoments } from './moments'

/** Texts for which a sample member was banned; the messages themselves are deleted. */
const banned = ['刷单返利，日入三百，加微信详聊', '内部荐股群，稳赚不赔，先到先得', '代开发票，点数低，当天出']

function sampleFlaggedTexts() {
  const { messages } = sampleHistory()
  const { moments, comments } = sampleMoments(Date.now())
  // The sources are brought to one shape first. Messages without a sender (uid 0) are skipped, and
  // the banned texts have aid 0 because no message is left to point to.
  const texts = [
    ...messages.filter(({ uid }) => uid).map(({ id, uid, message, addtime }) => ({ source: 'message' as const, aid: id, uid, input: message, addtime })),
    ...moments.map(({ id, uid, content = '', addtime }) => ({ source: 'album' as const, aid: id!, uid, input: content, addtime })),
    ...comments.map(({ id, uid, content, addtime }) => ({ source: 'comment' as const, aid: id!, uid, input: content, addtime })),
    ...banned.map((text, index) => ({ source: 'message' as const, aid: 0, uid: 8, input: `<p>${text}</p>`, addtime: now() - 5400 * (index + 1) })),
  ]
  return texts.flatMap((text) => {
    const found = findSensitive(text.input)
    // Sorting has to come before numbering: the four oldest finds get status 1, the later ones 0.
    return found ? { ...text, ...found } : []
  }).sort((one, other) => one.addtime - other.addtime).map((text, index) => ({ ...text, status: Number(index < 4) }))
}

export const seeds = [
  seed(flaggedTexts, sampleFlaggedTexts),
]
