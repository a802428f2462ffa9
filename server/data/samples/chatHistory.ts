/*
 * Generates the messages of the sample conversations and each member's view of them. Small talk,
 * recent talks and notices are first produced as separate lines with a key and a time.
 * `buildHistory` merges and sorts them, numbers them, and then derives from the numbers what each
 * participant has read. The members of a conversation are worked out from its key. Small talk uses
 * a generator seeded with the two uids, so its texts are repeatable while the times follow the
 * current date.
 */
import type { WalletPayCard } from '../../../src/page-dialog/index/notices/notices.dto'
import { kinds } from '../../../src/shared/chat'
import { DAY, minuteText, now } from '../../base/dates'
import type { SeededRandom } from '../../base/seededRandom'
import { seededRandom } from '../../base/seededRandom'
import { cardMessage } from '../cardMessage'
import { groupChatKey, noticeKey, privateChatKey } from '../conversationKeys'
import type { NewMessage } from '../conversations'
import { sampleGroupMembers } from './groups'
import { smalltalkExchanges, placeholderWords } from './smalltalk'

/**
 * A message that has no id yet, since ids are given only after all lines are sorted.
 */
interface Line {
  /**
   * Made by one of the key functions; `participantsIn` parses it again to find the members.
   */
  key: string
  /**
   * The sender, 0 for notices.
   */
  uid: number
  text: string
  /** seconds */
  at: number
  /** a card or a notice; `text` is then its summary in lists */
  card?: { highmode: number, message: string, special?: NewMessage['special'] }
}

const LONG_HISTORY_LENGTH = 400

/**
 * Replaces each `{name}` with a random word from that list; an unknown name or an empty list
 * leaves nothing. Every placeholder draws from the shared generator, so adding one to a text can
 * change all that is generated after it.
 */
const fill = (text: string, random: SeededRandom) => text.replace(/\{(\w+)\}/g, (_, name: string) => {
  const words = placeholderWords[name] ?? []
  return words[random(words.length)] ?? ''
})

/**
 * Draws one sort key per item, which keeps the comparisons consistent. The given list itself stays
 * in its order.
 */
function shuffled<T>(list: readonly T[], random: SeededRandom): T[] {
  return list.map(item => ({ item, order: random(1_000_000) })).sort((a, b) => a.order - b.order).map(({ item }) => item)
}

/** Generates months of small talk between two friends, up to yesterday. */
function smalltalk(one: number, other: number, count: number, now: number): Line[] {
  // The order of the two matters: 1 and 3 give the seed 103, but 3 and 1 give 301.
  const random = seededRandom(one * 100 + other)
  const talks: (readonly string[])[] = []
  // Adds whole shuffled rounds, so that each exchange is used once before a new round begins. The
  // loop only ends if the exchanges contain at least one line.
  while (talks.flat().length < count)
    talks.push(...shuffled(smalltalkExchanges, random))
  const lines: Line[] = []
  for (const [index, talk] of talks.entries()) {
    // Spreads the talks over one day each, the last one yesterday. `setHours` works with local
    // time and milliseconds, hence the conversions.
    const midnight = new Date((now - (talks.length - index) * DAY) * 1000).setHours(0, 0, 0, 0) / 1000
    // Starts between 8:00 and 22:00; the lines then follow at gaps of 15 to 214 seconds.
    let at = midnight + 8 * 3600 + random(14 * 3600)
    // Chance decides who begins, and then the two take turns.
    const [first, second] = random(2) ? [one, other] : [other, one]
    for (const [index, text] of talk.entries()) {
      lines.push({ key: privateChatKey(one, other), uid: index % 2 ? second : first, text: fill(text, random), at })
      at += 15 + random(200)
    }
  }
  // Drops the surplus from the oldest end, so the history may begin in the middle of an exchange.
  return lines.slice(-count)
}

/** A conversation whose last message is `minutesAgo` old. */
function talk(key: string, minutesAgo: number, now: number, lines: [uid: number, text: string, card?: Line['card']][]): Line[] {
  // Counts back from the last line in steps of 70 seconds. With five lines and 35 minutes, the
  // last is 2100 seconds old and the first 2100 + 4 * 70 = 2380.
  return lines.map(([uid, text, card], index) => ({ key, uid, text, card, at: now - minutesAgo * 60 - (lines.length - 1 - index) * 70 }))
}

/**
 * The order of the talks is irrelevant because all lines are sorted later. Group 101 occurs twice,
 * three days and 12 minutes ago, and both parts join into one conversation through their key.
 */
function recentTalks(now: number): Line[] {
  return [
    ...talk(privateChatKey(1, 2), 35, now, [
      [1, '合同我看完了，第三条的日期是不是写错了？'],
      [2, '对，应该是下个月，我改一下'],
      [1, '其他没问题'],
      [2, '改好了，你再看一眼'],
      [2, '另外周六爬山你开车还是我开车？'],
    ]),
    ...talk(privateChatKey(1, 4), 60 * 26, now, [
      [4, '[运营师服务邀请]', {
        highmode: kinds.operatorInvite,
        ...cardMessage('operator_invite', { invite_id: 1, operator_uid: 4, operator_nickname: '北岛的鱼', operator_grade: '中级运营师', status: 'pending' }, '[运营师服务邀请]'),
      }],
      [4, '[人脉智能推荐]', {
        highmode: kinds.taskNotice,
        ...cardMessage('task_notification', { task_id: 1, task_type: 1, requester_uid: 4, message: '收到新好友请求，请及时点击确认', task_status: 1 }, '[人脉智能推荐]'),
      }],
      [4, '渔港这两天风大，照片晚点给你'],
      [1, '不着急，注意安全'],
      [4, '嗯，等天晴'],
    ]),
    ...talk(privateChatKey(2, 3), 60 * 5, now, [
      [3, '你上次说的那家咖啡店叫什么'],
      [2, '转角，在图书馆后面'],
      [3, '谢谢！下午去坐坐'],
    ]),
    ...talk(privateChatKey(3, 4), 60 * 24 * 9, now, [
      [4, '船票订好了，周五早上八点'],
      [3, '太好了，我第一次去岛上'],
    ]),
    ...talk(groupChatKey(101), 60 * 24 * 3, now, [
      [1, '这周天气不错，去北山怎么样？'],
      [3, '好呀好呀'],
      [2, '可以，我带早饭'],
    ]),
    ...talk(groupChatKey(101), 12, now, [
      [1, '周六七点半，植物园南门集合'],
      [3, '收到，我带相机'],
      [2, '山上有水吗？'],
      [1, '半山腰有个小卖部，不过还是自己带两瓶'],
      [3, '上次那条路修好了没，我穿的鞋不太防滑，要是还是泥地的话我就换一双'],
    ]),
    ...talk(groupChatKey(102), 95, now, [
      [6, '谁家的电动车停在消防通道了，麻烦挪一下'],
      [5, '不好意思是我的，马上下来'],
      [6, '👍'],
      [7, '有人要拼一箱橙子吗，十斤装，一人一半'],
      [4, '我要'],
      [5, '下次有的话算我一个'],
    ]),
  ]
}

/** Unread messages that members find at their first sign-in: key of the conversation, member, how many. */
const unreadCounts: [key: string, uid: number, count: number][] = [
  [privateChatKey(1, 2), 1, 2],
  [groupChatKey(101), 1, 1],
  [groupChatKey(102), 2, 4],
  [privateChatKey(2, 3), 2, 1],
]

const paymentTitles = ['地铁出行', '面包房', '书店', '菜市场', '水费', '电影票', '咖啡', '停车费']

/** Payment notices of some weeks, and task notices. */
function notices(uid: number, now: number): Line[] {
  // Payments are 15 hours apart, from 30 days ago to 60 hours ago, and the amounts rise from 8.00
  // to 74.00.
  const payments = Array.from({ length: 45 }, (_, index): Line => {
    const card: WalletPayCard = { service: '支付成功', voucher_title: paymentTitles[index % paymentTitles.length]!, desc: '余额支付', amount: (8 + index * 1.5).toFixed(2), time_text: '' }
    const text = `${card.voucher_title} ¥${card.amount}`
    return { key: noticeKey('wallet_notice', uid), uid: 0, text, at: now - (48 - index) * 15 * 3600, card: { highmode: kinds.walletNotice, message: JSON.stringify(card) } }
  })
  // The third element names the field for the time at which the task was done, as it differs
  // between the types.
  const tasks = ([
    ['task_notification', { task_id: 11, task_type: 1, user_nickname: '陈默', task_status: 2 }, 'time_finish_text'],
    ['friend_request_notice', { task_id: 12, task_type: 2, user_nickname: 'Amy 周' }, 'time_submit_text'],
    ['advertiser_audit_notice', { order_id: 3, user_nickname: '小满', has_shot: 1 }, 'time_submit_text'],
  ] as const).map(([type, task, done], index): Line => {
    const at = now - (40 - index) * 3600
    // The task was assigned half an hour before the notice, whose own time also fills the field
    // named by `done`.
    const value = { ...task, time_assign_text: minuteText(at - 1800), [done]: minuteText(at) }
    return { key: noticeKey('task_notice', uid), uid: 0, text: '[任务通知]', at, card: { highmode: kinds.taskNotice, ...cardMessage(type, value, '[任务通知]') } }
  })
  return [...payments, ...tasks]
}

/** The members of a conversation, and how each of them sees it. */
function participantsIn(key: string) {
  // Group members come from the sample groups and not from the senders, so a sender has to be
  // listed there to see the conversation.
  if (key.startsWith('group')) {
    const cid = Number(key.replace('group', ''))
    return sampleGroupMembers().filter(member => member.gid === cid).map(({ uid }) => ({ uid, type: 'group' as const, cid }))
  }
  // Without a match the list is empty and `notice` undefined, which leaves only private chats for
  // the lines below.
  const [, notice, uid] = /^(wallet_notice|task_notice)(\d+)$/.exec(key) ?? []
  if (notice)
    return [{ uid: Number(uid), type: notice as 'wallet_notice', cid: 0 }]
  // A private key holds both uids joined by a hyphen. Each side gets its own row, with the other
  // member as `cid`.
  const [one = 0, other = 0] = key.replace('normal', '').split('-').map(Number)
  return [{ uid: one, type: 'normal' as const, cid: other }, { uid: other, type: 'normal' as const, cid: one }]
}

function buildHistory(now: number) {
  // Sorting has to come before numbering, so that a higher id means a later message. A card's
  // fields are spread over the plain text's `highmode` and `message`, while `preview` keeps the
  // summary.
  const messages = [...smalltalk(1, 3, LONG_HISTORY_LENGTH, now), ...recentTalks(now), ...notices(1, now)]
    .sort((a, b) => a.at - b.at)
    .map(({ key, uid, text, at, card }, index) => ({ id: index + 1, key, uid, highmode: kinds.text, message: `<p>${text}</p>`, ...card, preview: text, addtime: at }))
  const participants = [...new Set(messages.map(({ key }) => key))].flatMap((key) => {
    // In ascending order, as the messages are already sorted; the positions below rely on that.
    const ids = messages.filter(message => message.key === key).map(({ id }) => id)
    return participantsIn(key).map((participant) => {
      const waiting = unreadCounts.find(([where, who]) => where === key && who === participant.uid)?.[2] ?? 0
      // Steps back by position because the ids of one conversation have gaps where others come
      // between. With 2 unread out of 5 messages, `at(-3)` marks the third as the last one read.
      // The unread count must stay below the number of messages, or `read` is undefined.
      return { key, ...participant, last: ids.at(-1), read: ids.at(-1 - waiting), unread: waiting }
    })
  })
  return { messages, participants }
}

/**
 * Empty until the first call of `sampleHistory`, then kept for the life of the process, so its
 * times don't move on.
 */
let history: ReturnType<typeof buildHistory> | undefined

/** Built only once, since messages and participants must match. */
export const sampleHistory = () => history ??= buildHistory(now())
