/*
 * Lets a member pick a node, a package and a follow label, and pays for exposure with flow
 * tickets. `load` stores the raw page data, from which computed values derive nodes and packages,
 * and a watcher keeps the selected package suitable for the node. `onConfirmPay` checks and
 * confirms the order, `runExposurePay` sends it and then loads the page again. User data is kept
 * apart from the page data, so that the balance can be renewed without touching the selection.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { showModal } from '@/platform/ui'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import { formatLocaleInt } from '@/utils/texts/numberText'
import type { FollowLabel } from '../follow-labels/followLabels.dto'
import type { ExposurePageData } from './exposure.dto'
import { baseNodeKey, findNode, firstSelectable, labelOf, MAIN_KEY, packageDisableHint, readMainNode, readExposurePackages, readSubNodes } from './nodes'

/** Buys exposure of the member's card in the premium network, paid with flow tickets. */
export function useExposure() {
  const data = shallowRef<Partial<ExposurePageData>>()
  const user = shallowRef<ExposurePageData['user']>()
  const failed = ref(false)
  const selectedNodeKey = ref(MAIN_KEY)
  const selectedPackageId = ref('')
  const followLabels = shallowRef<{ id: number, name: string }[]>([])
  const selectedFollowLabelId = ref(0)
  const loading = useBusy()
  const paying = useBusy()
  const post = idempotentPost(loadBalance)

  const subNodes = computed(() => readSubNodes(data.value?.subNodes))
  const mainNode = computed(() => readMainNode(data.value))
  // `findNode` returns a placeholder with 0 stars for an unknown key, so the code below can read
  // the node without a check.
  const node = computed(() => findNode([mainNode.value, ...subNodes.value], selectedNodeKey.value))
  const packages = computed(() => readExposurePackages(data.value?.packages))
  const selectedPackage = computed(() => packages.value.find(({ id }) => id === selectedPackageId.value))
  const labelOptions = computed(() => [{ id: 0, name: '不分组' }, ...followLabels.value])
  // An id that isn't found gives -1, which is raised to 0, the entry 不分组. So `onConfirmPay` finds
  // a name at this index in any case.
  const labelIndex = computed(() => Math.max(0, labelOptions.value.findIndex(({ id }) => id === selectedFollowLabelId.value)))
  const isBlocked = computed(() => (selectedPackage.value?.trafficCoupon ?? 0) > 0 && core.isIosAppProductPaymentDisabled())

  const disableHint = (chosen = selectedPackage.value) => packageDisableHint(chosen, node.value.stars)

  // Another node starts with its first package. After a reload the selected one stays while it is for sale.
  watch([packages, node], ([, { key }], [, { key: before }]) => {
    // No selected package also counts as a hint, so the first load selects one. With 2 stars and
    // packages of the levels 1 and 2, the one of level 2 is taken.
    if (key !== before || disableHint())
      selectedPackageId.value = firstSelectable(packages.value, node.value.stars)
  })

  const load = () => loading.runExclusive(async () => {
    failed.value = false
    try {
      const reply = await core.get<ServerReply>('rewardad/exposurePage')
      if (isRefused(reply)) {
        core.report(reply.message ? reply : { ...reply, message: '加载失败' })
        return
      }
      // Must be read before `data` is set, or the server's choice of node would never count as the
      // first.
      const isFirst = !data.value
      data.value = nestedPayloadOf<ExposurePageData>(reply)
      showUser(data.value.user)
      // The computed nodes already reflect the new data here. A reload keeps the member's node as
      // long as it exists.
      if (isFirst || ![mainNode.value, ...subNodes.value].some(({ key }) => key === selectedNodeKey.value))
        selectedNodeKey.value = baseNodeKey(data.value.dividendBaseNodeIds ?? [], subNodes.value)
    }
    finally {
      // Also runs after a refusal or an exception. Once data has been loaded, a failed reload
      // leaves it in place and this stays false.
      failed.value = !data.value
    }
  })

  /** Unlike `load`, this keeps the selected node and package. */
  async function loadBalance() {
    showUser(nestedPayloadOf<ExposurePageData>(await core.get('rewardad/exposurePage')).user)
  }

  /** What a reply leaves out or empty stays as it was. */
  function showUser(given: Partial<ExposurePageData['user']> = {}) {
    const known = { nickname: '', avatar: '', ...user.value }
    // Empty texts fall through to the known ones, hence `||` and not `??`. Other fields, such as
    // `trafficTotal`, are taken from the reply as given.
    user.value = { ...known, ...given, nickname: given.nickname || known.nickname, avatar: given.avatarUrl || given.avatar || known.avatar }
  }

  async function loadFollowLabels() {
    const reply = await core.get<{ labels?: FollowLabel[] } | null>('followlabel/labels', {}, { quiet: true })
    // The id 0 is reserved for 不分组. A label 5 without a name is shown as 标签5.
    followLabels.value = (reply?.labels ?? []).filter(({ id }) => id > 0).map(({ id, name }) => ({ id, name: name || `标签${id}` }))
  }

  function selectPackage(id: string) {
    const hint = disableHint(packages.value.find(one => one.id === id))
    if (hint)
      core.toast(hint)
    else
      selectedPackageId.value = id
  }

  async function onConfirmPay() {
    const chosen = selectedPackage.value
    if (isBlocked.value) {
      core.guardIosProductPayment()
      return
    }
    if (!chosen) {
      core.toast('请选择套餐')
      return
    }
    // Checked before the dialog opens, so a press during a payment doesn't ask again.
    if (paying.busy.value)
      return
    // Built before the dialog, like the text below, so the order matches what the member confirms
    // even if the selection changes meanwhile. A main account without a placement is sent as 0.
    const order = { package_id: chosen.id, pool_member_id: node.value.poolKey || 0, follow_label_id: selectedFollowLabelId.value }
    const lines = [
      `曝光节点：${labelOf(node.value)}`,
      `套餐：${chosen.name}`,
      `消耗流量券：${formatLocaleInt(chosen.trafficCoupon)}`,
      `曝光次数：${formatLocaleInt(chosen.exposureCount)}`,
      ...chosen.uvFans > 0 ? [`自动关注：${formatLocaleInt(chosen.uvFans)} 人（标签：${labelOptions.value[labelIndex.value]!.name}）`] : [],
    ]
    if (await core.confirm(lines.join('\n'), '确认购买', { confirmText: '确认支付', cancelText: '取消', ask: true }))
      await runExposurePay(order)
  }

  const runExposurePay = (order: Record<string, unknown>) => paying.runExclusive(async () => {
    const reply = await post<ServerReply>('rewardad/exposurePay', order)
    if (isRefused(reply)) {
      core.report({ ...reply, message: reply.message || '支付失败' })
      return
    }
    core.toast('支付成功', undefined, 'success')
    // Not awaited, so the hint from the payment's reply can appear without waiting for the reload.
    void load()
    const hint = nestedPayloadOf<{ upgrade_thaw_hint: string }>(reply).upgrade_thaw_hint?.trim()
    if (hint)
      void showModal({ title: '解冻提示', content: hint, showCancel: false, confirmText: '知道了' })
  })

  onLoad(() => {
    void load()
    void loadFollowLabels()
  })

  return { data, user, failed, load, subNodes, mainNode, node, selectedNodeKey, packages, selectedPackageId, selectedPackage, disableHint, selectPackage, labelOptions, labelIndex, selectedFollowLabelId, isBlocked, paying: paying.busy, onConfirmPay }
}
