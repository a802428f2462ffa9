import { onScopeDispose, shallowRef } from 'vue'
import { pause } from '@/utils/pause'
import type { AdConfig } from './config'
import { DAILY_SURPRISE_MESSAGE_LIMIT, retainDailySurpriseMessages } from './feedAds/retention'
import { type ExposureContact, useContacts } from './useContacts'

/** One item of the feed. */
export type DailySurpriseMessage = { id: number, avatar: string } & (
  | { type: 'chat', nickname: string, content: string }
  | { type: 'waterfall', adpid: string }
  | { type: 'reward' }
  | { type: 'contact', contact: ExposureContact }
)

type Content = DailySurpriseMessage extends infer Item ? Item extends DailySurpriseMessage ? Omit<Item, 'id' | 'avatar'> : never : never

/** `scroll_interval` of a test mode that stops after one batch for each kind of advert */
const SINGLE_ROUND = -1
const ADVERT_KINDS = 3

/** ms between two items of a batch, so that slow phones can keep up */
const ITEM_INTERVAL = 100

const randomBelow = (count: number) => Math.floor(Math.random() * count)
const randomOf = <Value>(values: readonly Value[]) => values[randomBelow(values.length)]!

const avatars = Array.from({ length: 10 }, (_, index) => `/static/feed/${index}.webp`)

/** ms until the next batch */
export function getRandomDelay(interval: number): number {
  if (interval === SINGLE_ROUND)
    return 1000
  return interval > 0 ? interval * 1000 : 2000 + randomBelow(2000)
}

interface FeedOptions {
  config: () => AdConfig
  /** Called with the ids of removed items. */
  onRemoved: (ids: number[]) => void
  /** Called after items were added. */
  onAdded: () => void
}

/** A feed that adds items automatically until its page is closed, also while the page is covered. */
export function useFeed({ config, onRemoved, onAdded }: FeedOptions) {
  const displayMessages = shallowRef<DailySurpriseMessage[]>([])
  const page = new AbortController()
  onScopeDispose(() => page.abort())
  const { nextContact, onPublicContactClick } = useContacts(page.signal)
  let messageIdCounter = 0
  let adCycleIndex = 0
  let waterfallRotateIndex = 0
  let isLoopRunning = false

  const build = (content: Content): DailySurpriseMessage => ({ ...content, id: messageIdCounter++, avatar: randomOf(avatars) }) as DailySurpriseMessage

  function buildChatMessages(): DailySurpriseMessage[] {
    const { chat_names, chat_contents } = config()
    if (!chat_names.length || !chat_contents.length)
      return []
    return Array.from({ length: 2 + randomBelow(3) }, () => {
      const speaker = randomBelow(chat_names.length)
      const message = build({ type: 'chat', nickname: chat_names[speaker]!, content: randomOf(chat_contents) })
      // The same name always has the same picture.
      return { ...message, avatar: avatars[speaker % avatars.length]! }
    })
  }

  function buildWaterfallAdItem(): DailySurpriseMessage | undefined {
    const { waterfallAdpids: units } = config()
    if (!units.length)
      return
    const index = waterfallRotateIndex++ % units.length
    const adpid = units[index]!
    console.info('[rewardad] waterfall adpid', { adpid, index })
    return build({ type: 'waterfall', adpid })
  }

  const buildRewardAdItem = () => config().rewardAdpids.length ? build({ type: 'reward' }) : undefined

  /** Returns an advert, a rewarded video and a contact in turn. If there is no contact, another kind takes its place. */
  async function buildRandomAd(): Promise<DailySurpriseMessage | undefined> {
    switch (adCycleIndex++ % ADVERT_KINDS) {
      case 0: return buildWaterfallAdItem()
      case 1: return buildRewardAdItem()
    }
    const contact = await nextContact()
    return contact ? build({ type: 'contact', contact }) : buildWaterfallAdItem() ?? buildRewardAdItem()
  }

  function append(added: DailySurpriseMessage[]) {
    const { items, removedIds } = retainDailySurpriseMessages([...displayMessages.value, ...added], { totalLimit: DAILY_SURPRISE_MESSAGE_LIMIT })
    displayMessages.value = items
    onRemoved(removedIds as number[])
  }

  async function pushBatchMessages() {
    for (const message of buildChatMessages()) {
      append([message])
      if (!await pause(ITEM_INTERVAL, page.signal))
        return
    }
    const advert = await buildRandomAd()
    if (page.signal.aborted)
      return
    append(advert ? [advert] : [])
    onAdded()
  }

  async function startCycleMessages() {
    if (isLoopRunning)
      return
    isLoopRunning = true
    const interval = config().scroll_interval
    for (let round = 1; !page.signal.aborted; round++) {
      await pushBatchMessages()
      if (interval === SINGLE_ROUND && round === ADVERT_KINDS) {
        console.info('[rewardad] 单轮调试模式：已完成瀑布流+激励+人脉一轮并暂停')
        return
      }
      if (!await pause(getRandomDelay(interval), page.signal))
        return
    }
  }

  return { displayMessages, startCycleMessages, onPublicContactClick }
}
