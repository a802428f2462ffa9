/*
 * Runs a provider's shop page: one read fills the data, the text fields and the switches, and each
 * price, demand or setting is then posted on its own. The actions check the typed text first and
 * pass it to `send`, which allows one request per action at a time and reports refusals. After a
 * success the sent text goes into `saved`, which the check for unsaved input compares with `form`.
 * Prices are typed per lot but travel per unit, so they are multiplied by `CREDIT_LOT` on reading
 * and divided by it on sending.
 */
import { computed, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { CREDIT_LOT } from '@/shared/creditLot'
import { toInteger } from '@/shared/values'
import { pointsName } from '@/utils/money/accountNames'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { takeSaved } from '@/utils/takeSaved'
import { lotPrice, totalOf, typedPrice } from '../prices'
import type { ProviderManageData, ShopReply } from '../provider.dto'

type Action = 'price' | 'publish' | 'close' | 'team' | 'adverts' | 'multiple' | 'opened'
const settings: Action[] = ['team', 'adverts', 'multiple', 'opened']

type ShopData = ProviderManageData & Required<Pick<ProviderManageData, 'statistics'>>

/** What holds until the server says otherwise. */
const startingShop = { statistics: { total_sold: 0, total_purchased: 0, frozen_points: 0 }, sell_multiple_min: 2, sell_multiple_max: 5 }

/** The typed count as a number, 0 if left empty, or the error to show as a text. */
function typedCount(typed: string, complaint: string): number | string {
  // Empty text passes the pattern and becomes 0, while "1.5" and "-2" give the complaint. A text
  // result always means an error, so callers must test the type before they calculate.
  const text = typed.trim()
  return /^\d*$/.test(text) ? Number(text) : complaint
}

/**
 * The reverse of `typedCount`: a missing or zero count turns into an empty field.
 */
const countText = (count = 0) => count > 0 ? String(count) : ''

/** A provider's prices, purchase demand and trade settings. */
export function useShop() {
  const { data: shop, failed, load: read } = usePageData(async (): Promise<ShopData | ServerReply> => {
    const reply = await core.get<ProviderManageData | ServerReply>('provider/transactions')
    if (core.isServerReply(reply))
      return reply
    // Values that the reply leaves out come from the previous read, or from the starting values on
    // the first one. A limit of 0 counts as left out too, because of `||`.
    const { statistics, sell_multiple_min, sell_multiple_max } = shop.value ?? startingShop
    return {
      ...reply,
      statistics: reply.statistics ?? statistics,
      sell_multiple_min: reply.sell_multiple_min || sell_multiple_min,
      sell_multiple_max: reply.sell_multiple_max || sell_multiple_max,
    }
  })
  const form = ref({ price: '', amount: '', offer: '', daily: '', multiple: '', opened: '' })
  /** The fields are saved one by one. These are their values as the server has them. */
  const saved = { ...form.value }
  /** The values on their way to the server. Leaving the page doesn't stop them. */
  const sending: Partial<typeof saved> = {}
  const switches = ref({ team: false, adverts: false })
  const working = ref(new Set<Action>())
  const priceNeedsReview = ref(false)
  const post = idempotentPost(read)
  const fieldNames = Object.keys(saved) as (keyof typeof saved)[]
  // A field is unsaved only if its text matches neither the saved nor the travelling value. With
  // "5" saved and "6" being sent, "6" is fine but "7" is unsaved.
  const isUnsaved = () => fieldNames.some(name => ![saved[name], sending[name]].includes(form.value[name]))
  useUnsaved(isUnsaved, () => false, { isSaving: () => working.value.size > 0 })

  const credit = computed(() => pointsName(shop.value?.creditname))
  // A function, since the uid is known only once the shop has been read. The key holds the uid, so
  // each provider dismisses the notice separately.
  const reviewKey = () => `provider_price_review_v1:${shop.value?.uid}`

  async function load() {
    const arrived = await read()
    if (!arrived)
      return
    const { sell_price, sell_multiple, non_adv_sell_quota, trade_team_only, provider_ad_entry } = arrived
    // A price of 0 means none is set: the field stays empty and there is nothing to review.
    const hasPrice = sell_price > 0
    takeSaved(form.value, saved, { price: hasPrice ? lotPrice(sell_price) : '', multiple: countText(sell_multiple), opened: countText(non_adv_sell_quota) })
    switches.value = { team: trade_team_only, adverts: provider_ad_entry }
    priceNeedsReview.value = hasPrice && storage.get(reviewKey()) !== 1
  }
  onLoad(load)

  function dismissReview() {
    priceNeedsReview.value = false
    storage.set(reviewKey(), 1)
  }

  /** Sends a change with the typed values, one at a time for each action. Returns undefined if it was refused. */
  async function send(action: Action, fields: Record<string, unknown>, typed: Partial<typeof saved> = {}): Promise<ShopReply | undefined> {
    // Blocks only a second run of the same action; different actions may overlap.
    if (working.value.has(action))
      return
    working.value.add(action)
    Object.assign(sending, typed)
    try {
      const failureText = settings.includes(action) ? '网络异常，请稍后重试' : undefined
      const reply = await post<ShopReply>('provider/transactions', fields, { failureText, isRepeatable: action !== 'publish' })
      if (core.isSuccess(reply))
        return reply
      core.report(reply)
    }
    finally {
      // Runs even if the request throws. Otherwise the action would stay blocked and the page
      // would count as saving for good.
      working.value.delete(action)
      for (const name of Object.keys(typed) as (keyof typeof saved)[])
        delete sending[name]
    }
  }

  async function savePrice() {
    // Kept from before the request, because the member can go on typing while it runs. Only the
    // text that was sent may count as saved.
    const typed = form.value.price
    const price = typedPrice(typed, '售价')
    if (typeof price === 'string')
      return core.toast(price)
    // A typed lot price of 5 is sent as 0.05 per unit when a lot is 100.
    if (!await send('price', { saveprice: 'true', sell_price: price / CREDIT_LOT }, { price: typed }))
      return
    saved.price = typed
    dismissReview()
    core.toast('售价设置成功', undefined, 'success')
  }

  async function publish() {
    const { amount, offer, daily } = form.value
    // Written as a negated comparison so that text that isn't a number is refused as well: NaN > 0
    // is false.
    if (!(Number(amount) > 0))
      return core.toast('请输入有效的收购数量')
    if (Number(amount) % CREDIT_LOT)
      return core.toast('收购数量必须为100的倍数')
    const price = typedPrice(offer, '收购价')
    if (typeof price === 'string')
      return core.toast(price)
    // An empty limit becomes 0, which passes both checks below.
    const limit = typedCount(daily, '单日单用户收购限额必须为整数')
    if (typeof limit === 'string')
      return core.toast(limit)
    if (limit % CREDIT_LOT)
      return core.toast('单日单用户收购限额必须为100的倍数')
    if (limit > Number(amount))
      return core.toast('单日单用户收购限额不能大于收购总量')
    if (!await send('publish', { publish: 'true', purchase_amount: amount, price_per_point: price / CREDIT_LOT, daily_limit_per_user: limit }, { amount, offer, daily }))
      return
    core.toast('发布成功', undefined, 'success')
    // The sent texts become the saved ones first, and only then are the empty values handed over
    // for the next demand.
    Object.assign(saved, { amount, offer, daily })
    takeSaved(form.value, saved, { amount: '', offer: '', daily: '' })
    await load()
  }

  async function close() {
    if (!await core.confirm('确定要结束这个收购需求吗？', '结束需求'))
      return
    if (await send('close', { close: 'true', demand_id: shop.value?.activeDemand?.id })) {
      // Takes the demand off the page at once, without waiting for the read below.
      shop.value = { ...shop.value!, activeDemand: null }
      core.toast('需求已结束', undefined, 'success')
    }
    // Also runs after a refusal, so the page catches up if the demand has changed on the server.
    await load()
  }

  async function turn(which: 'team' | 'adverts', on: boolean) {
    // `send` would refuse a second call too, but only after the switch had been moved, and it
    // would then be flipped back under the running request.
    if (working.value.has(which))
      return
    // The switch moves before the server answers. `reply` stays undefined after a refusal or an
    // exception, and either one moves it back.
    switches.value[which] = on
    const fields = which === 'team' ? { savetradevisible: 'true', team_only: Number(on) } : { savetradeadentry: 'true', ad_entry: Number(on) }
    let reply: ServerReply | undefined
    try {
      reply = await send(which, fields)
    }
    finally {
      if (!reply)
        switches.value[which] = !on
    }
    if (reply)
      core.toast(String(reply.message ?? ''), undefined, 'success')
  }

  async function saveMultiple() {
    // Needs a shop that has been read; the limits come from there.
    const { sell_multiple_min: least, sell_multiple_max: most } = shop.value!
    const typed = form.value.multiple
    const multiple = typedCount(typed, '交易限额倍数必须为整数')
    if (typeof multiple === 'string')
      return core.toast(multiple)
    // 0 skips the range, as it selects the site's multiple. With limits of 2 and 5, an empty field
    // passes but 1 and 6 are refused.
    if (multiple && (multiple < least || multiple > most))
      return core.toast(`交易限额倍数须在 ${least}-${most} 之间`)
    const reply = await send('multiple', { savesellmultiple: 'true', sell_multiple: multiple }, { multiple: typed })
    if (!reply)
      return
    saved.multiple = typed
    // The reply's multiple is what applies now, and it may differ from the typed one.
    takeSaved(form.value, saved, { multiple: countText(reply.sell_multiple) })
    core.toast(String(reply.message || '保存成功'), undefined, 'success')
  }

  async function saveOpened() {
    const typed = form.value.opened
    const opened = typedCount(typed, '非广告主最高交易总额必须为非负整数')
    if (typeof opened === 'string')
      return core.toast(opened)
    const reply = await send('opened', { savenonadvquota: 'true', non_adv_quota: opened }, { opened: typed })
    if (!reply)
      return
    saved.opened = typed
    takeSaved(form.value, saved, { opened: countText(reply.non_adv_quota) })
    core.toast(String(reply.message ?? ''), undefined, 'success')
  }

  const multipleText = (multiple: number) => multiple > 0 ? `${multiple} 倍` : '不限制'
  const platformText = computed(() => multipleText(shop.value?.platform_sell_multiple ?? 0))
  /** The multiple that applies with the typed value. */
  const effectiveText = computed(() => {
    const own = toInteger(form.value.multiple)
    const platform = shop.value?.platform_sell_multiple ?? 0
    // Without a platform limit the member's own multiple has no effect on this text. With a
    // platform multiple of 3, an own 4 shows "4 倍" and an empty field shows the 3 as the default.
    if (platform <= 0)
      return '不限制'
    return own > 0 ? multipleText(own) : `${platformText.value}（平台默认）`
  })
  // The offer is per lot, so 500 units at 4.5 are 5 lots and cost 22.5. Unreadable input counts as
  // 0.
  const estimate = computed(() => totalOf(Number(form.value.amount) / CREDIT_LOT, form.value.offer))

  return { shop, failed, load, form, switches, working, credit, priceNeedsReview, dismissReview, savePrice, publish, close, turn, saveMultiple, saveOpened, platformText, effectiveText, estimate }
}

export type Shop = ReturnType<typeof useShop>
