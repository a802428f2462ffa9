/*
 * Runs a conversation with a support bot, for members and visitors. Opening the page shows the
 * cached conversation of the same member or loads it from the server, and each showing of the page
 * refreshes the price. A question appears at once with a temporary id and status 0; then the reply
 * updates it and adds the answers, or a failure sets status -1 so that it can be resent. Changes
 * of the messages replace the whole conversation object, because its ref is shallow, and scroll to
 * the end.
 */
import { computed, nextTick, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { leadsAway } from '@/core/replies'
import { siteWords } from '@/core/siteTexts'
import { onLoad, onShow } from '@/platform/pages'
import { vibrateLong } from '@/qamsocket/notifications'
import { playNotice } from '@/qamsocket/sounds'
import type { ChatMessage } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { htmlToPlainText, plainTextToChatHtml } from '@/shared/chat/chatText'
import { toInteger } from '@/shared/values'
import { specialOfQuestion } from './conversation'
import type { BotAnswer, BotConversation } from './robot.dto'

/** `owner` is the signed-in member's uid, because other members must not see the cached conversation. */
interface CachedConversation extends BotConversation {
  owner: number
}

/** The greeting and the suggested questions, which clearing the conversation keeps. */
const INITIAL_MESSAGES = 2

export function useBot() {
  const bot = ref(0)
  const conversation = shallowRef<BotConversation>()
  const failed = ref(false)
  const scroller = ref<HTMLElement | null>(null)
  /** number of the newest question without an answer, 0 for none */
  const waiting = ref(0)
  /** starts anew each time the page is opened */
  let session_id = ''
  /** Starts with the time, so that temporary ids differ from those of cached messages. */
  let lastQuestion = Date.now()
  const { runExclusive } = useBusy()

  const isVisitor = computed(() => !core.userinfo.uid)
  // A bot with price 0 is not blocked, even where the app has payments disabled.
  const isBlocked = computed(() => !!conversation.value?.unit_price && core.isIosAppProductPaymentDisabled())
  const cacheKey = () => `VelmoraRobotDialog${bot.value}`

  async function showLast() {
    // The new rows must be in the DOM first, or `scrollHeight` would still be the old height.
    await nextTick()
    scroller.value?.scrollTo({ top: scroller.value.scrollHeight })
  }

  function show(changed: BotConversation) {
    conversation.value = changed
    void showLast()
  }

  // Needs a loaded conversation. The fields are merged into its present state, so a price that was
  // refreshed meanwhile is kept.
  function change(fields: Partial<BotConversation>) {
    show({ ...conversation.value!, ...fields })
  }

  function saveToCache() {
    core.cachesetsync(cacheKey(), { ...conversation.value!, owner: core.userinfo.uid } satisfies CachedConversation)
  }

  async function load() {
    failed.value = false
    const reply = await core.get<BotConversation>('robot', { uid: bot.value }).catch(() => undefined)
    // A server reply in place of a conversation counts as a failure, unless `leadsAway` accepts
    // it.
    failed.value = !reply || (core.isServerReply(reply) && !leadsAway(reply, true))
    if (!reply)
      return
    if (core.isServerReply(reply)) {
      core.report(reply, true)
      return
    }
    show(reply)
    saveToCache()
  }

  // A cached conversation has the price of the time when it was saved; this replaces it. Nothing
  // else changes, so the page doesn't scroll and the cache isn't written.
  const refreshPrice = () => runExclusive(async () => {
    if (!conversation.value)
      return
    try {
      const reply = await core.get<{ type?: string, unit_price: number }>('robot', { uid: bot.value }, { quiet: true })
      // The conversation is read again after the wait, so messages added during the request are
      // kept.
      if (reply.type !== 'error')
        conversation.value = { ...conversation.value, unit_price: reply.unit_price }
    }
    catch {
      // Keeps the previous price.
    }
  })

  function temporaryRow(text: string): ChatMessage {
    const { uid, member } = conversation.value!
    return blankMessage({
      id: `temp${++lastQuestion}`,
      uid,
      openid: uid,
      touid: member.uid,
      avatar: core.userinfo.avatar,
      nickname: '我',
      datetime: '刚刚',
      status: 0,
      message: plainTextToChatHtml(text),
      special: specialOfQuestion(text),
      cancel: 1,
      poster: '../../static/images/poster.jpg',
    })
  }

  // Returns a new list in which the row with this id has the settled fields. They may include the
  // id: once the server has stored the question, its id replaces the temporary one. An id that
  // isn't in the list changes nothing.
  function settle(id: ChatMessage['id'], settled: Partial<ChatMessage>): ChatMessage[] {
    return conversation.value!.messages.map(row => row.id === id ? { ...row, ...settled } : row)
  }

  /** False when the question can't be sent. */
  function postchat(text: string): boolean {
    if (!conversation.value)
      return false
    if (isBlocked.value) {
      core.guardIosProductPayment()
      return false
    }
    if (!text.trim()) {
      core.toast(siteWords('msg_send_empty', '请输入内容'))
      return false
    }
    const row = temporaryRow(text)
    // The row has to be in the list before `ask` gets a reply, because `settle` finds it by its
    // id.
    change({ messages: [...conversation.value.messages, row] })
    void ask(row, text)
    return true
  }

  function resend(id: ChatMessage['id']) {
    const row = conversation.value?.messages.find(message => message.id === id)
    if (!row || (isBlocked.value && core.guardIosProductPayment()))
      return
    change({ messages: settle(id, { status: 0 }) })
    // The row holds HTML, but the server expects the text as it was typed, so the conversion of
    // `temporaryRow` is undone.
    void ask(row, htmlToPlainText(row.message))
  }

  async function ask({ id }: ChatMessage, message: string) {
    // Rows and questions are numbered by the same counter. Starting from 100, the first row is
    // `temp101` and its question 102, the next are `temp103` and 104. A late reply to 102 then
    // leaves `waiting` at 104.
    const question = waiting.value = ++lastQuestion
    const body = { message, highmode: 0, touid: bot.value, tempuid: conversation.value!.uid, session_id }
    const reply = await core.post<BotAnswer>('robot/postchat', body, { quiet: true }).catch(() => undefined)
    if (waiting.value === question)
      waiting.value = 0
    // A string in `message` is an error text, and no reply at all means that the request failed.
    // The failed state isn't saved here; it reaches the cache with the next save.
    if (reply?.type !== 'success' || typeof reply.message === 'string') {
      change({ messages: settle(id, { status: -1 }) })
      core.toast(String(reply?.message ?? '请求失败，请重试'))
      return
    }
    notifyMember()
    // A list with messages takes precedence over the single `reply`. With neither, only the
    // question is updated.
    const answers = reply.messages?.length ? reply.messages : [reply.reply].filter(answer => !!answer)
    session_id = reply.session_id ?? ''
    // `lastmid` is the id of the last answer, or else that of the stored question, or else the
    // temporary one. For question 10 with answer 11 it is 11.
    change({ messages: [...settle(id, reply.message), ...answers], lastmid: answers.at(-1)?.id ?? reply.message.id ?? id })
    saveToCache()
  }

  function notifyMember() {
    const { remind_vibrate, remind_voice } = core.userset
    if (remind_vibrate === 1)
      vibrateLong()
    if (remind_voice === 1)
      playNotice()
  }

  /** Removes all messages except the initial ones. */
  async function clear() {
    if (conversation.value!.messages.length < INITIAL_MESSAGES || !await core.confirm('确定要清空该会话的聊天记录吗？', '清空聊天记录'))
      return
    const messages = conversation.value!.messages.slice(0, INITIAL_MESSAGES)
    change({ messages, lastmid: messages.at(-1)?.id ?? 0 })
    saveToCache()
  }

  function doLogin() {
    const redirect = conversation.value?.redirect || 'robot/index'
    if (isVisitor.value)
      core.navito('auth/index', { rd: redirect })
    else
      core.navito(redirect)
  }

  onLoad(({ uid }) => {
    // Must come first, because the cache key and the request both contain the bot's uid.
    bot.value = toInteger(uid)
    const cached = core.cachereadsync<CachedConversation>(cacheKey())
    // A cached question with status 0 was still waiting when it was saved, and no request of this
    // page will settle it. It is shown as failed, so that it can be resent.
    if (cached?.messages && cached.owner === core.userinfo.uid)
      show({ ...cached, messages: cached.messages.map(row => row.status === 0 ? { ...row, status: -1 } : row) })
    else
      void load()
  })
  onShow(refreshPrice)

  return { conversation, failed, scroller, waiting, isVisitor, isBlocked, load, postchat, resend, clear, doLogin, showLast }
}
