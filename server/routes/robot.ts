/*
 * Runs the support chat from a list of prepared answers. `robot` opens it with a greeting,
 * suggested questions and a uid for the asker, and `robot/postchat` matches a question and returns
 * it together with the bot's reply. Neither demands a session, so visitors can ask too. Both build
 * their messages with `supportMessage`, which draws ids from one shared counter.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { BotAnswer, BotConversation } from '../../src/pages/robot/index/robot.dto'
import type { ChatMessage } from '../../src/shared/chat'
import { blankMessage } from '../../src/shared/chat/blankMessage'
import { staticUrl } from '../base/addresses'
import { now } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import { specialOfText } from '../chat/messages'
import { FALLBACK_ANSWER, robotAnswers, suggestedQuestions } from '../data/robotAnswers'
import type { Call, Routes } from '../routing'
import { Refusal, text, whole } from '../routing'

/**
 * A question of exactly 500 characters still passes; 501 are refused.
 */
const MAX_QUESTION_LENGTH = 500
const MAX_ID_LENGTH = 64
/** Larger than any member's uid. */
const BOT_UID = 900_000_000
const supportBot = { uid: BOT_UID, nickname: '在线客服', avatar: staticUrl('logo.svg') }

/**
 * Starting from the clock keeps ids rising after a restart, as long as fewer than one message per
 * millisecond was numbered before it.
 */
let lastId = Date.now()

/**
 * Messages of the bot go to uid 0, those of anyone else to the bot. `fields` is spread last, so a
 * member's own avatar and nickname replace the defaults.
 */
const supportMessage = (uid: number, fields: Partial<ChatMessage>): ChatMessage => blankMessage({
  id: ++lastId,
  uid,
  touid: uid === BOT_UID ? 0 : BOT_UID,
  nickname: uid === BOT_UID ? supportBot.nickname : '',
  avatar: supportBot.avatar,
  addtime: now(),
  ...fields,
})

/** The sample member to whom the chat is handed over when the bot has no answer. */
const AGENT_UID = 4

/** The member's uid. Visitors get a random one, which their phone sends again with each question. */
const askerOf = ({ member }: Call, given = 0) => member?.uid ?? (given > BOT_UID ? given : BOT_UID + randomInt(1, 1e8))

export const routes: Routes = {
  robot(call): BotConversation {
    const messages = [
      supportMessage(BOT_UID, { message: '你好，我是在线客服，有什么可以帮你？' }),
      supportMessage(BOT_UID, { highmode: 10, special: { type: 'questions', value: suggestedQuestions } }),
    ]
    // The agent can't be handed over to itself, so uid 4 is sent to member 1 and everyone else to
    // member 4. `lastmid` is read after both messages were built and therefore equals the id of
    // the second.
    return { member: supportBot, uid: askerOf(call), title: '在线客服', messages, unit_price: 0, redirect: `dialog/index?cid=${call.member?.uid === AGENT_UID ? 1 : AGENT_UID}&type=normal`, lastmid: lastId }
  },

  'robot/postchat'(call): BotAnswer {
    const { params, member } = call
    const question = text(params.message)
    if (!question || question.length > MAX_QUESTION_LENGTH)
      throw new Refusal(question ? '问题太长了' : '请输入内容')
    // The first matching pattern wins, so the order of `robotAnswers` matters. The patterns must
    // not have the `g` flag, with which `test` would remember its position between questions.
    const answer = robotAnswers.find(([words]) => words.test(question))?.[1]
    // Built before the replies, so the question gets the lower id. The message text is escaped,
    // while `specialOfText` needs the question as written.
    const written = supportMessage(askerOf(call, whole(params.tempuid)), { message: escapeText(question), special: specialOfText(question), ...member && { avatar: member.avatar, nickname: member.nickname } })
    // Without a matching answer, the fallback is followed by the suggested questions as a second
    // message.
    const messages = [supportMessage(BOT_UID, { message: answer ?? FALLBACK_ANSWER }), ...answer ? [] : [supportMessage(BOT_UID, { highmode: 10, special: { type: 'questions', value: suggestedQuestions } })]]
    // The phone's session id is cut to 64 characters. An empty one gets a new UUID.
    return { type: 'success', message: written, messages, session_id: text(params.session_id).slice(0, MAX_ID_LENGTH) || randomUUID() }
  },
}
