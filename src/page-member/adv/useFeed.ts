import { onScopeDispose, shallowRef } from 'vue'
import { DAILY_SURPRISE_MESSAGE_LIMIT, retainDailySurpriseMessages } from './feedAds/retention'
import { pause } from '@/utils/pause'
import type { AdConfig } from './config'
import { type ExposureContact, useContacts } from './useContacts'

/** One item of the feed. */
export type DailySurpriseMessage = { id: number, avatar: string } & (
  | { type: 'chat', nickname: string, content: string }
  | { type: 'waterfall', adpid: string }
  | { type: 'reward' }
  | { type: 'contact', contact: ExposureContact }
)

type Content = DailySurpriseMessage extends infer Item ? Item extends DailySurpriseMessage ? Omit<Item, 'id' | 'avatar'> : never : never

/** Three batches and no more, one for each kind of advert, to look at them in peace. */
const SINGLE_ROUND = -1
const ROUNDS = 3

/** ms between two items of a batch: drawn one by one they hold up no slow phone */
const BREATH = 100

const among = (count: number) => Math.floor(Math.random() * count)
const oneOf = <Value>(values: readonly Value[]) => values[among(values.length)]!

const avatars = Array.from({ length: 10 }, (_, index) => `/static/feed/${index}.webp`)

/** ms until the next batch */
export function getRandomDelay(interval: number): number {
  if (interval === SINGLE_ROUND)
    return 1000
  return interval > 0 ? interval * 1000 : 2000 + among(2000)
}

interface FeedOptions {
  config: () => AdConfig
  /** The ids of items that have left the feed. */
  removed: (ids: number[]) => void
  /** Something has been added. */
  grown: () => void
}

/** A feed that grows by itself from its start until its page is closed, also while another page lies above it. */
export function useFeed({ config, removed, grown }: FeedOptions) {
  const displayMessages = shallowRef<DailySurpriseMessage[]>([])
  const page = new AbortController()
  onScopeDispose(() => page.abort())
  const { nextContact, onPublicContactClick } = useContacts(page.signal)
  let messageIdCounter = 0
  let adCycleIndex = 0
  let waterfallRotateIndex = 0
  let isLoopRunning = false

  const build = (content: Content): DailySurpriseMessage => ({ ...content, id: messageIdCounter++, avatar: oneOf(avatars) }) as DailySurpriseMessage

  function buildChatMessages(): DailySurpriseMessage[] {
    const { chat_names, chat_contents } = config()
    if (!chat_names.length || !chat_contents.length)
      return []
    return Array.from({ length: 2 + among(3) }, () => {
      const speaker = among(chat_names.length)
      const message = build({ type: 'chat', nickname: chat_names[speaker]!, content: oneOf(chat_contents) })
      // Whoever speaks again has the same face.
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

  /** An advert, a rewarded video and a contact take turns. Only for a missing contact something else steps in. */
  async function buildRandomAd(): Promise<DailySurpriseMessage | undefined> {
    switch (adCycleIndex++ % ROUNDS) {
      case 0: return buildWaterfallAdItem()
      case 1: return buildRewardAdItem()
    }
    const contact = await nextContact()
    return contact ? build({ type: 'contact', contact }) : buildWaterfallAdItem() ?? buildRewardAdItem()
  }

  function append(added: DailySurpriseMessage[]) {
    const { items, removedIds } = retainDailySurpriseMessages([...displayMessages.value, ...added], { totalLimit: DAILY_SURPRISE_MESSAGE_LIMIT })
    displayMessages.value = items
    removed(removedIds as number[])
  }

  async function pushBatchMessages() {
    for (const message of buildChatMessages()) {
      append([message])
      if (!await pause(BREATH, page.signal))
        return
    }
    const advert = await buildRandomAd()
    if (page.signal.aborted)
      return
    append(advert ? [advert] : [])
    grown()
  }

  async function startCycleMessages() {
    if (isLoopRunning)
      return
    isLoopRunning = true
    const interval = config().scroll_interval
    for (let round = 1; !page.signal.aborted; round++) {
      await pushBatchMessages()
      if (interval === SINGLE_ROUND && round === ROUNDS) {
        console.info('[rewardad] 单轮调试模式：已完成瀑布流+激励+人脉一轮并暂停')
        return
      }
      if (!await pause(getRandomDelay(interval), page.signal))
        return
    }
  }

  return { displayMessages, startCycleMessages, onPublicContactClick }
}
