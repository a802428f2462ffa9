/*
 * Loads a card with its task and holds both as state for the composables that receive the returned
 * object. Opening the page sets the ids from the query and calls `load`, which lets `ask` choose
 * the route and `take` merge the reply into `card` and `task`. Each load aborts the one before it,
 * so that an outdated reply changes nothing.
 */
import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow, onUnload } from '@/platform/pages'
import { taskStates } from '@/shared/recommendationTasks'
import { isRecord, toInteger } from '@/shared/values'
import { noCard } from '../card/fields'
import { isRefusal, planPayloadOf } from '../planReply'
import type { CardView, TaskDetail } from '../recommend.dto'

/** The card of a recommended member and, if there is one, the task for it. */
export function useTaskDetail() {
  const card = shallowRef<CardView>(noCard)
  const task = ref({ id: 0, type: 0, isRewarded: false, isSubmitted: false, needsWechat: false })
  const loading = ref(false)
  const loaded = ref(false)
  const loadError = ref('')
  const loadListeners: (() => void)[] = []
  let request: AbortController | undefined
  let wasShown = false

  async function load() {
    request?.abort()
    const mine = request = new AbortController()
    loading.value = true
    loadError.value = ''
    const error = await ask(mine.signal)
    // A newer load, or the closing of the page, has aborted this one, so the loading flag and the
    // error are no longer its to set.
    if (mine.signal.aborted)
      return
    loading.value = false
    loadError.value = error
    if (!error)
      loaded.value = true
  }

  /** Loads the card. Returns the error to show, empty on success. */
  async function ask(signal: AbortSignal): Promise<string> {
    const { id } = task.value
    const { uid } = card.value
    if (!id && !uid)
      return '名片信息不完整，请返回重试'
    try {
      const [route, query] = id ? ['recommend/taskDetail', { task_id: id, uid }] as const : ['member/profile', { uid }] as const
      const reply = await core.get<ServerReply | null>(route, query, { quiet: true, signal })
      // The reply can arrive in spite of the abort and must not be merged. The empty string
      // returned then has no effect, as `load` checks the same signal.
      return signal.aborted ? '' : take(reply)
    }
    catch (error) {
      // Only a failed call becomes a message to show; any other error is passed on to the caller
      // of `load`.
      if (!(error instanceof CallFailed))
        throw error
      return '网络异常，点击重新加载'
    }
  }

  function take(reply: ServerReply | null): string {
    if (!isRecord(reply))
      return '数据加载失败，请重试'
    if (isRefusal(reply)) {
      core.report(reply)
      return String(reply.message || '加载失败，请重试')
    }
    // Without a task the reply is the profile alone. This returns before the listeners are called,
    // so `onLoaded` reports loads of tasks only.
    if (!task.value.id) {
      card.value = { ...card.value, ...planPayloadOf<Partial<CardView>>(reply) }
      return ''
    }
    const { userInfo, taskInfo } = planPayloadOf<TaskDetail>(reply)
    card.value = { ...card.value, ...userInfo }
    if (userInfo?.wechat !== undefined)
      task.value.needsWechat = userInfo.wechat
    if (taskInfo) {
      const { task_type = task.value.type, task_status: status, step3_done } = taskInfo
      task.value.type = task_type
      // Relies on the numeric order of the states: each one from `submitted` up to and including
      // `dismissed` counts as submitted.
      task.value.isSubmitted = status >= taskStates.submitted && status <= taskStates.dismissed
      task.value.isRewarded = step3_done
    }
    // Called last, because the listeners read `task` and need its new values.
    loadListeners.forEach(listener => listener())
    return ''
  }

  onLoad(({ uid, task_id, task_type }) => {
    // Starts from the empty card, so that each field has a value before the reply comes.
    card.value = { ...noCard, uid: toInteger(uid) }
    Object.assign(task.value, { id: toInteger(task_id), type: toInteger(task_type) })
    void load()
  })
  // The member may have changed the card or the task on a page opened from here.
  onShow(() => {
    if (wasShown && task.value.id)
      void load()
    // The first show belongs to the opening, for which `onLoad` already loads. Only later shows
    // load again.
    wasShown = true
  })
  onUnload(() => request?.abort())

  const isFriend = computed(() => card.value.friend_status)
  return { card, task, isFriend, loading, loaded, loadError, load, onLoaded: (listener: () => void) => loadListeners.push(listener) }
}

export type TaskDetailState = ReturnType<typeof useTaskDetail>
