/*
 * Runs a withdrawal page, for the account that the given kind describes. `open` loads the data,
 * fills in the details used last and picks a method. `submit` checks the form and then asks for
 * the password, or calls `offerPassport` when the member has none. The keyboard hands its digits
 * to `confirm`, which exchanges them for a passport, checks the form again and posts the request.
 */
import { computed, reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, usePage } from '@/platform/pages'
import { checkPassport, offerPassport } from '@/utils/money/passportCheck'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { WithdrawalKind } from './kinds'
import { savedDetails } from './methods'
import type { WithdrawalData } from './withdrawal.dto'

/** Requests a withdrawal. `askPassword` opens the keyboard for the pay password, which then calls `confirm`. */
export function useWithdrawal({ route, arrival, step }: WithdrawalKind, askPassword: () => void) {
  const { data, failed, load } = usePageData(() => core.get<WithdrawalData>(route))
  const { isOnTop } = usePage()
  const cashmethod = ref('')
  const details = ref(savedDetails())
  const form = reactive({ amount: '', remark: '' })
  const { busy, runExclusive } = useBusy()
  const post = idempotentPost(load)
  const unsaved = useUnsaved(() => [details.value, form])

  const methods = computed(() => Object.entries(data.value?.setting.method ?? {}).map(([key, name]) => ({ key, name })))
  const actual = computed(() => data.value ? arrival(form.amount, data.value.setting) : '0')

  async function open() {
    const shown = await load()
    if (!shown)
      return
    details.value = savedDetails(shown.userset)
    // Comes after the saved details are filled in, so that the state marked as saved includes
    // them.
    unsaved.markSaved()
    // The last method may not be offered any more.
    cashmethod.value = (methods.value.find(({ key }) => key === shown.cashmethod) ?? methods.value[0])?.key ?? shown.cashmethod
    if (!cashmethod.value)
      core.toast('暂无可用的提现方式', 'back')
  }
  onLoad(open)

  const method = computed({
    get: () => cashmethod.value,
    set(key) {
      // The WeChat wallet can't be chosen without `hasfocus`: the old method stays, and the toast
      // leads to the account page.
      if (key === 'wechat' && !data.value?.hasfocus)
        core.toast('请先关注微信公众号', 'bind/account', 'error')
      else
        cashmethod.value = key
    },
  })

  /** True when the request may be sent. Otherwise the member is told why not. */
  function check({ balance, setting: { min } }: WithdrawalData): boolean {
    const amount = Number.parseFloat(form.amount)
    if (!(amount > 0))
      core.toast('请输入正确的提现金额')
    else if (step && amount % step !== 0)
      core.toast(`提现金额需为${step}的倍数`)
    else if (min > 0 && Number(balance) < min)
      void core.confirm(`最低提现金额为${min}元，当前可提现金额为${balance}元`, '您的可提现金额不足', { showCancel: false })
    else
      return true
    return false
  }

  function submit() {
    if (!data.value || !check(data.value))
      return
    if (data.value.payPassword)
      askPassword()
    else
      void offerPassport()
  }

  const confirm = ({ value }: { value: number[] }) => runExclusive(async () => {
    if (!data.value)
      return
    const passport = await checkPassport(value, askPassword)
    // The form or the page may have changed while the password was being checked, so both are
    // tested again before money is requested.
    if (!passport || !isOnTop() || !check(data.value))
      return
    const key = cashmethod.value
    // The details go under the method's own name, as in `bank: { name, branch, … }`. A method
    // without detail fields sends an empty record.
    const own = key === 'wechat' ? {} : { [key]: details.value[key] ?? {} }
    const request = { ...form, cashmethod: key, withdraw: 'true', ...own }
    // `request` is also passed separately, without the passport, which comes from each password
    // check.
    const reply = await unsaved.runExclusive(() => post<ServerReply>(route, { ...request, passport }, { mask: true, isApart: true }, request))
    if (reply?.type === 'success')
      unsaved.markSaved()
    core.report(reply)
    // Reloads after a failure too, so that the page shows the server's present balance.
    void load()
  })

  return { data, failed, open, methods, method, details, form, actual, busy, submit, confirm }
}
