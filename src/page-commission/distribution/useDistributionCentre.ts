/*
 * Loads the commission reply through `load`, when the page opens and on pull-down, and hands each
 * loaded reply to `requireDistributor`. `data` is the shared state: `home` and `texts` derive from
 * it, and a newly bound mentor is written back into it. The withdrawal, team and mentor actions
 * decide from that data, or from a fresh `isAgent` request, where the member goes next.
 */
import { computed, ref, watch } from 'vue'
import { useMentorBinding } from '@/components/sheets/MentorSheet/useMentorBinding'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { onLoad, onPullDownRefresh } from '@/platform/pages'
import { showModal } from '@/platform/ui'
import type { CommissionHome } from './distribution.dto'
import { requireDistributor } from './requireDistributor'

const defaultTexts = {
  invites: '邀请人数',
  orders: '分销订单',
  teamorders: '推客团队',
  areaorders: '服务中心',
  commissions: '可提现佣金',
  cashs: '累计提现',
  invitecode: '我的邀请码',
  inviteqrcode: '我的推广海报',
  myinvite: '我的邀请',
  commissionlog: '佣金明细',
  withdraw: '申请提现',
  invitesoon: '最近邀请',
  mentor: '我的导师',
  transfer: '团队平移',
}

/** A distributor's earnings and invited members. */
export function useDistributionCentre() {
  const { data, failed, load: ask } = usePageData<CommissionHome>(() => core.get('commission'))
  /** undefined for members who aren't distributors: they see nothing of the page */
  const home = computed(() => data.value?.iscommission ? data.value : undefined)
  const texts = ref(defaultTexts)
  const isAreaAgent = ref(false)
  // Replaces the reply with a copy that has the new `agenter`, which also runs the watcher below
  // again. While nothing is loaded, `data` stays undefined.
  const binding = useMentorBinding(mentor => data.value = data.value && { ...data.value, agenter: mentor })
  const { runExclusive } = useBusy()

  const isAgent = async (family: 'areacommission' | 'teamcommission') =>
    Boolean((await core.post<{ status: boolean } | null>(`${family}/isAgent`, { uid: core.userinfo.uid }))?.status)

  async function load() {
    if (!core.userinfo.uid) {
      // This redirect leads back here after the sign-in.
      core.toast('请先登录', 'login', 'error')
      failed.value = true
      return
    }
    // Not awaited, so the page's own data doesn't wait for this answer; `isAreaAgent` keeps its
    // value until the answer arrives.
    void isAgent('areacommission').then(is => isAreaAgent.value = is)
    const reply = await ask()
    if (reply)
      requireDistributor(reply)
  }

  watch(data, (home) => {
    // Keys that `defaultTexts` lacks are dropped, and labels that the reply omits keep their
    // current wording.
    const known = Object.entries(home?.texts ?? {}).filter(([key]) => Object.hasOwn(defaultTexts, key))
    texts.value = { ...texts.value, ...Object.fromEntries(known) }
  })

  // Needs loaded data. With `minCommission` 50 and a commission of "49.90", 49.9 < 50 shows the
  // notice; a minimum of 0, or none, goes straight on to the withdrawal page.
  function withdraw() {
    const { minCommission = 0, statistics } = data.value!
    if (minCommission > 0 && Number(statistics.commission) < minCommission)
      return showModal({ title: '可提现金额不足', content: `最低提现金额为${minCommission}元`, showCancel: false })
    core.navito('credit/commission')
  }

  const openTeam = () => runExclusive(async () => core.navito(await isAgent('teamcommission') ? 'commission/teams' : 'commission/team-apply'))

  function openMentor() {
    const uid = data.value?.agenter.uid
    if (uid)
      core.navito('member/index', { uid })
    else
      binding.mentorModalVisible.value = true
  }

  const askToMove = () => showModal({ content: '请咨询平台客服', confirmText: '我知道了', showCancel: false })

  onLoad(load)
  onPullDownRefresh(load)

  return { home, failed, load, texts, isAreaAgent, withdraw, openTeam, openMentor, askToMove, ...binding }
}
