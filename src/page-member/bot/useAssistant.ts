/*
 * Holds the state of the assistant page: it loads the subscription and the features, builds the
 * tiles and saves switches. Each load merges the reply into the current data and gives every
 * feature of the catalogue a state, so the page can read them without checks. A switch moves
 * before the server answers and is then corrected by the reply, or put back and reloaded if there
 * is no usable one. Without an active subscription, a tap leads to the subscription prompt
 * instead.
 */
import { computed, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onPullDownRefresh, onShow } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import { isBotError, messagePayloadOf } from '@/utils/assistantReply'
import { askAssistant } from './askAssistant'
import type { BotFeatureState, BotInfo } from './bot.dto'
import { BOT_CONCEPT_FEATURES, BOT_FEATURES, findBotFeature, type BotConceptFeature, type BotFeature } from './catalogue'
import { useSubscribing } from './useSubscribing'

export const ACTIVE = 1

const defaultInfo: BotInfo = {
  enabled: 1,
  subscription: { status: 0, plan: '', expires_at: 0, expires_in_days: 0, auto_renew: 0 },
  features: {},
  feature_switches: {},
  pricing: { monthly: 19.9, yearly: 99, yearly_pro: 199 },
  ios_purchase_disabled: 0,
  limits: {},
}

/**
 * The position is the subscription status. An unknown status, such as 7, falls back to the first
 * title.
 */
const statusTitles = ['未开通', '生效中', '已过期', '已取消']
/**
 * The default is created anew at each call, so features without a state don't share one object.
 */
const stateOf = (state: BotFeatureState = { enabled: 0, config: {} }) => state

/** The state of a switch that the server has saved; undefined if the reply is about another feature or a refusal. */
export function readToggle(reply: unknown, code: string): number | undefined {
  const { feature, enabled } = messagePayloadOf<{ feature: string, enabled: number }>(reply)
  return !isBotError(reply) && feature === code ? enabled : undefined
}

/** The member's assistant: its subscription and its features. */
export function useAssistant() {
  const store = useRootStore()
  const { data, loaded, failed, load } = usePageData<BotInfo, [], BotInfo>(read, defaultInfo)
  const savingFeatures = ref<Record<string, boolean>>({})

  const isActive = computed(() => data.value.subscription.status === ACTIVE)
  const isBlocked = computed(() => core.isIosAppProductPaymentDisabled() || data.value.ios_purchase_disabled === 1)
  const subscribing = useSubscribing(() => isBlocked.value)
  const { promptSubscribe } = subscribing

  const statusTitle = computed(() => statusTitles[data.value.subscription.status] ?? statusTitles[0])
  const gridTiles = computed<(BotFeature | BotConceptFeature)[]>(() => [
    ...BOT_FEATURES.filter(({ code }) => data.value.feature_switches[code] !== false),
    ...BOT_CONCEPT_FEATURES,
  ].sort((one, other) => one.order - other.order))

  async function read(): Promise<BotInfo | ServerReply> {
    const record = await askAssistant()
    if (core.isServerReply(record))
      return record
    store.setBotSubInfo(record)
    // The merge is shallow: a field missing from the reply keeps its last value, but a new
    // subscription replaces the old one whole.
    const merged = { ...data.value, ...record }
    // States with codes outside the catalogue are dropped.
    return { ...merged, features: Object.fromEntries(BOT_FEATURES.map(({ code }) => [code, stateOf(merged.features[code])])) }
  }

  function setFeatureEnabled(code: string, enabled: number) {
    const { features } = data.value
    data.value = { ...data.value, features: { ...features, [code]: { ...stateOf(features[code]), enabled } } }
  }

  // A feature saved as enabled still shows as off while the subscription isn't active.
  const isOn = (code: string) => isActive.value && data.value.features[code]?.enabled === 1

  /** Moves the switch at once, then sets it to the state that the server reports. */
  async function onToggle(code: string, on: boolean) {
    const feature = findBotFeature(code)
    if (!feature || savingFeatures.value[code])
      return
    if (!isActive.value)
      return promptSubscribe(`解锁「${feature.name}」`)
    // Must be read before the switch moves, or there would be nothing to go back to.
    const previous = data.value.features[code]?.enabled ?? 0
    savingFeatures.value = { ...savingFeatures.value, [code]: true }
    setFeatureEnabled(code, Number(on))
    const reply = await core.post<ServerReply | null>('member.bot.toggle', { feature: code, enabled: Number(on) }, { quiet: true }).catch(() => undefined)
    // Spreads the current value again, because another feature may have started saving during the
    // request.
    savingFeatures.value = { ...savingFeatures.value, [code]: false }
    const kept = readToggle(reply, code)
    // The reply wins over the tap: if 1 was sent and the server reports 0, the switch goes off.
    if (kept !== undefined)
      return setFeatureEnabled(code, kept)
    // Comes before the reload, so that the old state is back even if loading fails.
    setFeatureEnabled(code, previous)
    await load()
    if (reply?.type === 'error')
      core.report(reply)
    else
      core.toast('开关保存失败，请稍后重试')
  }

  onShow(() => load())
  onPullDownRefresh(() => load())

  return { data, loaded, failed, load, isActive, isBlocked, statusTitle, gridTiles, savingFeatures, isOn, onToggle, ...subscribing }
}
