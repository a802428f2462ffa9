/*
 * Loads the wallet and starts exchanges and withdrawals from it. Each showing of the page runs
 * `refresh`, which loads first and then may open an exchange or offer to set a pay password;
 * pull-down and payment events call `load` alone, without these prompts. `operate` carries the
 * wish from the page's query to the first `refresh` that can fulfil it.
 */
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onShow, usePage } from '@/platform/pages'
import { luckyBagName, pointsName } from '@/utils/money/accountNames'
import { offerPassport } from '@/utils/money/passportCheck'
import type { WalletData } from './credit.dto'
import { exchange } from './exchange'

const withNames = ({ credit, networkPoints, texts, ...wallet }: WalletData): WalletData => ({
  ...wallet,
  credit: { ...credit, name: pointsName(credit.name) },
  networkPoints: networkPoints && { ...networkPoints, name: luckyBagName(networkPoints.name) },
  texts: { ...texts, commission: texts.commission || '佣金提现' },
})

export function useWallet() {
  const { data: wallet, failed, load } = usePageData(async () => {
    const reply = await core.get<WalletData | ServerReply>('credit')
    // A server reply has no `credit` or `texts` for `withNames` to take apart, so it is passed on
    // unchanged.
    return core.isServerReply(reply) ? reply : withNames(reply)
  })
  const { isOnTop } = usePage()
  /** "exchange": the page was opened to buy points */
  let operate = ''

  onLoad(({ op = '' }) => { operate = op })
  onShow(refresh)
  onPullDownRefresh(load)
  // A payment may be confirmed after this page has loaded.
  useEvent('SRpayresult', () => void load())

  async function refresh() {
    const shown = await load()
    // A member who has gone on is asked when the page is shown again.
    if (!shown || !isOnTop())
      return
    if (operate === 'exchange')
      void doExchange()
    // Undefined means that the server doesn't say, so the offer needs an explicit false.
    if (shown.payPassword === false)
      void offerPassport()
  }

  async function doExchange() {
    if (!wallet.value || core.guardIosProductPayment())
      return
    // Cleared before the dialog opens, so that showing the page again doesn't ask a second time.
    // If the guard above stops the exchange, the wish is kept.
    operate = ''
    await exchange('credit/exchange', wallet.value.credit, wallet.value.userinfo.credit2, load)
  }

  // Does nothing for a wallet without `networkPoints`. Both exchanges pay from `credit2`, the
  // balance.
  async function doExchangeNetworkPoints() {
    if (!wallet.value?.networkPoints || core.guardIosProductPayment())
      return
    operate = ''
    await exchange('credit/exchangeNetworkPoints', wallet.value.networkPoints, wallet.value.userinfo.credit2, load)
  }

  const tell = (text: string, title: string) => core.confirm(text, title, { showCancel: false })

  /** Opens a page for withdrawals, if there is enough to withdraw. */
  function withdraw(route: string, least: number, available: string) {
    // With `least` 100 and "99.50" available, the member is told the minimum; exactly 100 is
    // enough. A `least` of 0 skips the check.
    if (least > 0 && Number(available) < least)
      void tell(`最低提现金额为${least}元`, '可提现金额不足')
    else
      core.navito(route)
  }

  function doCash() {
    if (!wallet.value)
      return
    const { switchs, userinfo } = wallet.value
    // Comes before the minimum: a member who may not withdraw gets this notice whatever the
    // balance.
    if (userinfo.close_withdrawal)
      void tell('请完成名片池的任务再进行操作', '提现功能关闭')
    else
      withdraw('credit/cash', switchs.minCash, userinfo.credit2)
  }

  function doCommission() {
    if (wallet.value)
      withdraw('credit/commission', wallet.value.switchs.minCommission, wallet.value.userinfo.credit3)
  }

  return { wallet, failed, load, doExchange, doExchangeNetworkPoints, doCash, doCommission }
}
