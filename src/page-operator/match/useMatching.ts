/*
 * Lets a member find an operator and bind to them. Loading the page fetches up to five candidates
 * or the reason why there are none, and `show` turns either outcome into one consistent state. A
 * candidate or a search result goes through its own checks into `bind`, which asks for
 * confirmation, sends the request, emits the change and then leaves for the operator's home.
 * Searches are guarded separately, so that a late reply cannot replace a newer one.
 */
import { computed, ref, shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { siteWords } from '@/core/siteTexts'
import { emit, useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh } from '@/platform/pages'
import { isRecord, toInteger } from '@/shared/values'
import type { OperatorProfile } from '../operator.dto'
import { operatorPayloadOf, useOperatorWrite } from '../operatorRequests'

interface Matches {
  items: OperatorProfile[]
  hide_recommend: boolean
}

/** the reason when no operators are offered */
interface NoMatches {
  code: string
  current_operator_uid: number
}

/** Chooses an operator, from a list of candidates or by a search. */
export function useMatching() {
  const loaded = ref(false)
  /** no load has succeeded yet */
  const missing = ref(true)
  const candidates = shallowRef<OperatorProfile[]>([])
  const currentIndex = ref(0)
  const alreadyBoundUid = ref(0)
  const paused = ref(false)
  const hideRecommend = ref(false)
  const searchKeyword = ref('')
  const searching = ref(false)
  // Undefined until a search has been answered; an empty array means that it found nothing or was
  // refused.
  const searchResults = shallowRef<OperatorProfile[]>()
  const { busy: binding, send } = useOperatorWrite()
  // Started after a successful bind; the 800 ms leave the success toast visible before the page
  // changes.
  const later = useDelay(() => core.navito('operator/home'), 800)
  const searches = useLatestRequest()

  const candidate = computed(() => candidates.value[currentIndex.value])

  // Sets the whole state at once, and whatever the caller leaves out is reset. `show({ bound: 7
  // })` thus also empties the candidates and clears `paused`, so two outcomes never show together.
  function show(state: { items?: OperatorProfile[], bound?: number, paused?: boolean, hidden?: boolean }) {
    missing.value = false
    candidates.value = state.items ?? []
    currentIndex.value = 0
    alreadyBoundUid.value = state.bound ?? 0
    paused.value = state.paused ?? false
    hideRecommend.value = state.hidden ?? false
  }

  // `operatorPayloadOf` looks into `message` first, and a text there would hide the payload.
  // Passing `data` alone avoids this: a message text beside `{ code: 'already_bound',
  // current_operator_uid: 7 }` still leads to `show({ bound: 7 })`.
  function refuse(reply: ServerReply) {
    const { code, current_operator_uid: bound = 0 } = operatorPayloadOf<NoMatches>(isRecord(reply.data) ? { data: reply.data } : reply) ?? {}
    if (code === 'already_bound' && bound > 0)
      return show({ bound })
    if (code === 'intake_paused')
      return show({ paused: true })
    // Other refusals leave `missing` alone, so it stays true if no load has succeeded before.
    candidates.value = []
    core.report(reply, true)
  }

  async function load() {
    try {
      const reply = await core.get<ServerReply | null>('operator.match', { count: 5 }, { mask: true, failureText: '网络异常，请下拉刷新重试' })
      if (reply?.type === 'error')
        return refuse(reply)
      const { items, hide_recommend: hidden } = operatorPayloadOf<Matches>(reply) ?? {}
      show({ items, hidden })
    }
    catch {
      // The core has shown the message.
    }
    finally {
      loaded.value = true
    }
  }

  // Goes round in a circle: with three candidates the index runs 0, 1, 2, 0. The check for fewer
  // than two also keeps the modulo from an empty list.
  function next() {
    if (candidates.value.length < 2)
      core.toast('已是最后一位候选')
    else
      currentIndex.value = (currentIndex.value + 1) % candidates.value.length
  }

  async function bind({ operator_uid, nickname }: OperatorProfile) {
    if (binding.value)
      return
    const question = siteWords('lang_operator_bind_confirm', '您将与 {nickname} 终身绑定，请慎重选择', { nickname: nickname || `UID:${operator_uid}` })
    // `ask`: the nickname may contain words such as "先登录", which would otherwise turn the dialog into a request to sign in.
    if (!await core.confirm(question, '确认绑定', { ask: true }))
      return
    // `refused` runs after the reply has been reported, and only when the server answered; a
    // failed connection gets its toast from `send` itself.
    const isBound = await send('operator.bind', { operator_uid }, siteWords('lang_operator_submit_success', '提交成功'), {
      refused: reply => core.toast(siteWords('lang_operator_match_failed', '匹配失败：{reason}', { reason: String(reply?.message || '请稍后重试') })),
    })
    if (!isBound)
      return
    emit('OperatorBindingChanged', { action: 'bound', operator_uid })
    later.restart()
  }

  // There is no candidate when the list is empty, and a `operator_uid` of 0 counts as none too.
  function choose() {
    if (candidate.value?.operator_uid)
      return bind(candidate.value)
    core.toast('未选择运营师')
  }

  // Catches hopeless choices before the confirmation dialog. The uid is converted first because
  // the comparison with the member's own uid is strict.
  function chooseFound(found: OperatorProfile) {
    const uid = toInteger(found.operator_uid)
    if (uid <= 0)
      return core.toast('运营师信息缺失')
    if (found.is_full)
      return core.toast('该运营师已满员')
    if (uid === core.userinfo.uid)
      return core.toast('不能绑定自己')
    return bind(found)
  }

  async function search() {
    const keyword = searchKeyword.value.trim()
    if (binding.value)
      return
    if (!keyword)
      return core.toast('请输入运营师昵称 / OrvaneID / 运营师ID')
    // Each search takes a new ticket. If "a" is answered after "ab" was sent, its reply is dropped
    // before it can touch the results or `searching`, which now belongs to "ab".
    const isLatest = searches.begin()
    searching.value = true
    const reply = await core.get<ServerReply | null>('operator.searchOperator', { keyword }, { quiet: true }).catch(() => undefined)
    if (!isLatest())
      return
    searching.value = false
    // After a failed connection the earlier results stay in place.
    if (reply === undefined)
      return core.toast('网络异常，请稍后重试')
    // A null reply counts as a refusal here, whereas `load` treats it as an empty list.
    const isRefused = !reply || reply.type === 'error'
    searchResults.value = isRefused ? [] : operatorPayloadOf<Matches>(reply)?.items ?? []
    if (isRefused)
      core.report(reply, true)
  }

  onLoad(load)
  onPullDownRefresh(load)
  // The bond may also change on the operator's page or in a chat.
  useEvent('OperatorBindingChanged', ({ action, operator_uid }) => action === 'bound' ? show({ bound: operator_uid }) : load())

  return { loaded, missing, load, candidates, currentIndex, candidate, alreadyBoundUid, paused, hideRecommend, binding, next, choose, searchKeyword, searching, searchResults, search, chooseFound }
}
