import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { onLoad, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import type { RedPacketPostData } from '../redpacket.dto'
import type { PacketForm } from './packetForm'

/** ms to wait for the data of the form */
const LOAD_TIMEOUT = 15_000

/** The form for sending a red packet to a member or a group. */
export function useForm() {
  const { setTitle } = usePage()
  const chat = reactive({ cid: 0, type: 'normal' })
  const origin = { frompage: '', successTo: '' }
  const task = reactive({ id: 0, type: 0 })
  const data = shallowRef<RedPacketPostData>()
  const loadError = ref('')
  const form = reactive<PacketForm>({ amount: '', counts: '', remark: '', type: 1, touid: 0 })
  const defaultRemark = ref('恭喜发财，大吉大利')
  /** fields whose value is given and can't be changed */
  const locked = reactive({ amount: false, counts: false })
  const amounts = shallowRef<number[]>([])
  const unsaved = useUnsaved(() => [form.amount, form.counts, form.remark])

  const isGroup = computed(() => chat.type === 'group')
  /** a task is a lucky bag for one member */
  const isTask = computed(() => [1, 2].includes(task.type) && task.id > 0 && !isGroup.value)
  const taskFields = () => ({ ...task.id > 0 && { task_id: task.id }, ...task.type > 0 && { task_type: task.type } })

  let request: AbortController | undefined
  const loadTimeout = useDelay(() => fail('网络响应较慢，请重新加载'), LOAD_TIMEOUT)
  onScopeDispose(end)

  function end() {
    request?.abort()
    request = undefined
    loadTimeout.cancel()
  }

  function fail(message: string) {
    end()
    loadError.value = message
  }

  async function load() {
    end()
    loadError.value = ''
    loadTimeout.restart()
    const thisRequest = request = new AbortController()
    const target = isGroup.value ? { gid: chat.cid } : { uid: chat.cid }
    try {
      const reply = await core.get<RedPacketPostData | null>('redpacket/post', { ...target, ...taskFields() }, { quiet: true, signal: thisRequest.signal })
      if (thisRequest === request)
        take(reply)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      if (thisRequest === request)
        fail('网络异常，请重新加载')
    }
  }

  function take(reply: RedPacketPostData | null) {
    if (!reply || typeof reply !== 'object')
      return fail('返回数据异常，请重新加载')
    if (core.isServerReply(reply)) {
      fail(String(reply.message || '加载失败，请重试'))
      core.report(reply, true)
      return
    }
    if (!(isGroup.value ? reply.group?.id > 0 : reply.member?.uid > 0))
      return fail('页面数据不完整，请重新加载')
    end()
    data.value = reply
    setTitle(reply.title)
    applyInitialData(reply)
    unsaved.markSaved()
  }

  function applyInitialData({ curcounts, maxcounts, task_type, random_amount_options, default_remark, default_amount }: RedPacketPostData) {
    if (curcounts > 0)
      form.counts = String(curcounts)
    locked.counts = maxcounts > 0 && curcounts === maxcounts
    task.type = task_type || task.type
    amounts.value = task.type === 2 ? random_amount_options ?? [] : []
    if (default_remark)
      form.remark = defaultRemark.value = default_remark
    const drawn = amounts.value[Math.floor(Math.random() * amounts.value.length)]
    // Without an amount the field has to stay editable.
    const amount = default_amount || drawn
    if (amount)
      form.amount = String(amount)
    locked.amount = task.type === 2 && Boolean(amount)
  }

  onLoad(({ cid = '', type, fp = '', success_to = '', task_id, task_type }) => {
    if (!cid) {
      core.toast('找不到该会话', 'back')
      return
    }
    Object.assign(chat, { cid: toInteger(cid), type: type === 'group' ? 'group' : 'normal' })
    Object.assign(origin, { frompage: fp, successTo: success_to })
    Object.assign(task, { id: toInteger(task_id), type: toInteger(task_type) })
    void load()
  })

  return { chat, origin, task, taskFields, isGroup, isTask, data, loadError, load, form, defaultRemark, locked, amounts }
}

export type PostForm = ReturnType<typeof useForm>
