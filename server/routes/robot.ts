import type { ChatMessage } from '../../src/shared/chat'
import type { BotAnswer, BotConversation } from '../../src/pages/robot/index/robot.dto'
import type { Call, Routes } from '../routing'
import { randomInt, randomUUID } from 'node:crypto'
import { blankMessage } from '../../src/shared/chat/blankMessage'
import { staticUrl } from '../base/addresses'
import { now } from '../base/dates'
import { specialOfText } from '../chat/messages'
import { escapeText } from '../chat/chatHtml'
import { FALLBACK_ANSWER, robotAnswers, suggestedQuestions } from '../data/robotAnswers'
import { Refusal, text, whole } from '../routing'

const LONGEST_QUESTION = 500
const LONGEST_ID = 64
/** Away from the ids of members. */
const BOT = 900_000_000
const bot = { uid: BOT, nickname: '在线客服', avatar: staticUrl('logo.svg') }

let lastId = Date.now()

const said = (uid: number, fields: Partial<ChatMessage>): ChatMessage => blankMessage({
  id: ++lastId,
  uid,
  touid: uid === BOT ? 0 : BOT,
  nickname: uid === BOT ? bot.nickname : '',
  avatar: bot.avatar,
  addtime: now(),
  ...fields,
})

/** The sample member who answers where the bot can't. */
const AGENT = 4

/** Visitors have no id of their own: they get one for the conversation. */
const askerOf = ({ member }: Call, given = 0) => member?.uid ?? (given > BOT ? given : BOT + randomInt(1, 1e8))

export const routes: Routes = {
  robot(call): BotConversation {
    const messages = [
      said(BOT, { message: '你好，我是在线客服，有什么可以帮你？' }),
      said(BOT, { highmode: 10, special: { type: 'questions', value: suggestedQuestions } }),
    ]
    return { member: bot, uid: askerOf(call), title: '在线客服', messages, unit_price: 0, redirect: `dialog/index?cid=${call.member?.uid === AGENT ? 1 : AGENT}&type=normal`, lastmid: lastId }
  },

  'robot/postchat'(call): BotAnswer {
    const { params, member } = call
    const question = text(params.message)
    if (!question || question.length > LONGEST_QUESTION)
      throw new Refusal(question ? '问题太长了' : '请输入内容')
    const answer = robotAnswers.find(([words]) => words.test(question))?.[1]
    const written = said(askerOf(call, whole(params.tempuid)), { message: escapeText(question), special: specialOfText(question), ...member && { avatar: member.avatar, nickname: member.nickname } })
    const messages = [said(BOT, { message: answer ?? FALLBACK_ANSWER }), ...answer ? [] : [said(BOT, { highmode: 10, special: { type: 'questions', value: suggestedQuestions } })]]
    return { type: 'success', message: written, messages, session_id: text(params.session_id).slice(0, LONGEST_ID) || randomUUID() }
  },
}
