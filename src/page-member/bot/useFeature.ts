/*
 * Loads, edits and saves one assistant feature, chosen by the code in the page's query. A load
 * runs on each show and pull-down, and fills the subscription state, main switch, form, limits and
 * group ids from one reply. The switch and the form are saved by separate requests, each with its
 * own busy state. Both lead to the subscription prompt while the subscription isn't active. An
 * unsaved form survives a reload, so saving marks it as saved before it loads again.
 */
import { computed, reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onPullDownRefresh, onShow, usePage } from '@/platform/pages'
import { isBotError, messagePayloadOf } from '@/utils/assistantReply'
import { askAssistant } from './askAssistant'
import type { BotInfo, KeywordRule } from './bot.dto'
import { findBotFeature, type BotFeature } from './catalogue'
import { ACTIVE, readToggle } from './useAssistant'
import { useSubscribing } from './useSubscribing'

const MAX_HELLO_LENGTH = 200
const MAX_RULES = 50

/** The settings of one feature of the assistant. */
export function useFeature() {
  const page = usePage()
  const code = page.page.query.code ?? ''
  const feature = findBotFeature(code)
  const { failed, loaded, load: read } = usePageData<Partial<BotInfo>>(askAssistant)
  const isActive = ref(false)
  const mainEnabled = ref(0)
  const form = reactive({ orderAmount: '100', helloText: '', remarkWord: 'Orvane' })
  const unsaved = useUnsaved(() => form)
  const limits = reactive({ orderAmount: 1000, remarkWord: 6 })
  const groups = reactive({ invite: 0, force: 0, cost: 0 })
  const ruleCount = ref(0)
  const switching = useBusy()

  const { promptSubscribe } = useSubscribing(core.isIosAppProductPaymentDisabled)
  const mainOn = computed(() => isActive.value && mainEnabled.value === 1)

  async function load() {
    // An unknown code leaves nothing to load, so isActive stays false and save returns before it
    // needs the feature.
    if (!feature)
      return
    const info = await read()
    if (!info)
      return
    const { subscription, features, limits: given } = info
    const state = features?.[code]
    const config = state?.config ?? {}
    isActive.value = subscription?.status === ACTIVE
    mainEnabled.value = state?.enabled ?? 0
    // Keep unsaved changes when the member returns from another app.
    if (!unsaved.isChanged()) {
      // `||` turns a missing or zero amount into 100 and an empty word into the default, while
      // `??` lets an empty greeting stand. An amount of 250 becomes the text '250', as the form
      // field holds text.
      Object.assign(form, {
        orderAmount: String(config.max_order_amount || 100),
        helloText: config.hello_text ?? '',
        remarkWord: config.remark_word || 'Orvane',
      })
      unsaved.markSaved()
    }
    // A missing or zero limit keeps the current one, so 1000 and 6 hold until the server gives
    // others.
    limits.orderAmount = given?.max_order_amount || limits.orderAmount
    limits.remarkWord = given?.friend_remark_word_max || limits.remarkWord
    Object.assign(groups, { invite: config.target_gid ?? 0, force: config.force_join_gid ?? 0, cost: given?.auto_force_join_cost ?? 0 })
    if (feature.relatedScope)
      await countRules(feature.relatedScope)
  }

  async function countRules(scope: string) {
    const { items = [] } = messagePayloadOf<{ items: KeywordRule[] }>(await core.get('member.bot.keywords', { scope }))
    ruleCount.value = items.filter(({ enabled }) => enabled === 1).length
  }

  const subscribe = () => promptSubscribe(`解锁「${feature?.name}」`)

  function onMainToggle(on: boolean) {
    // The payment guard is asked only when this feature is turned on with both a group id and a
    // cost: with force 12 and cost 0 it isn't called. If it returns true, the switch stays as it
    // was.
    if (on && code === 'p_pullgroup' && groups.force > 0 && groups.cost > 0 && core.guardIosProductPayment())
      return
    if (!isActive.value)
      return subscribe()
    return switching.runExclusive(async () => {
      const previous = mainEnabled.value
      // The switch moves at once; previous is kept so that a reply without a readable state can
      // move it back.
      mainEnabled.value = Number(on)
      const reply = await core.post<ServerReply | null>('member.bot.toggle', { feature: code, enabled: Number(on) }, { quiet: true }).catch(() => undefined)
      const kept = readToggle(reply, code)
      mainEnabled.value = kept ?? previous
      if (kept !== undefined)
        return
      // undefined means that the request itself failed, so there is no answer to report.
      if (reply !== undefined && isBotError(reply))
        core.report(reply, true)
      else
        core.toast('开关保存失败，请稍后重试')
    })
  }

  /** The settings to save, or the error to show as a text. */
  function settingsOf({ configType }: BotFeature): string | Record<string, string | number> {
    if (configType === 'order') {
      const amount = Number(form.orderAmount.trim() || Number.NaN)
      // The negation also catches NaN: 'abc' gives NaN, for which `amount <= 0` would be false.
      if (!(amount > 0))
        return '请输入正确的金额'
      return amount > limits.orderAmount ? `金额不能超过 ${limits.orderAmount} 元` : { max_order_amount: amount }
    }
    if (configType === 'hello') {
      const { length } = form.helloText.trim()
      if (!length)
        return '文案不能为空'
      return length > MAX_HELLO_LENGTH ? '文案不能超过 200 字' : { hello_text: form.helloText }
    }
    const word = form.remarkWord.trim()
    if (!word)
      return '请输入指定词'
    return word.length > limits.remarkWord ? `指定词不能超过 ${limits.remarkWord} 字` : { remark_word: word }
  }

  function save() {
    if (!isActive.value)
      return subscribe()
    const config = settingsOf(feature!)
    if (typeof config === 'string')
      return core.toast(config)
    return unsaved.runExclusive(async () => {
      // Taken before the request, since the form can change while it runs; markSaved then gets
      // what was posted, not what has been typed since.
      const sent = unsaved.written()
      const reply = await core.post<ServerReply | null>('member.bot.config', { feature: code, config })
      if (isBotError(reply)) {
        core.report(reply, true)
        return
      }
      unsaved.markSaved(sent)
      core.toast('已保存', undefined, 'success')
      await load()
    })
  }

  const open = (route: string) => isActive.value ? core.navito(route) : subscribe()
  const hints: Record<string, () => number> = { invite: () => groups.invite, force: () => groups.force }
  // relatedEntries win over the single relatedRoute. An entry with the key invite reads 已设置 for
  // group 12 and 未设置 for 0; a key outside hints gives an empty hint.
  const links = computed(() => feature?.relatedEntries?.map(({ key, label, route }) => ({ label, route, hint: hints[key] ? hints[key]() > 0 ? '已设置' : '未设置' : '' }))
    ?? (feature?.relatedRoute ? [{ label: feature.relatedLabel!, route: feature.relatedRoute, hint: feature.relatedScope ? `已启用 ${ruleCount.value}/${MAX_RULES}` : '前往管理' }] : []))

  if (feature)
    page.setTitle(feature.name)
  onShow(load)
  onPullDownRefresh(load)

  return { feature, loaded, failed, load, isActive, mainOn, switching: switching.busy, configuring: unsaved.busy, form, limits, links, subscribe, onMainToggle, save, open }
}
