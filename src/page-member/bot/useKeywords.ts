/*
 * Lists the automatic replies of one scope and edits, stops or switches them and sets their
 * groups. These changes go through send, which queues requests, fills in the rest of the rule from
 * items and writes accepted changes back to items. Saving, stopping and confirming groups then
 * fetch the list again, whereas a switch changes the row beforehand and puts it back on failure.
 * The picker works either on a listed rule, which is saved directly, or on the editor, whose
 * groups wait for its save.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { isBotError, messagePayloadOf } from '@/utils/assistantReply'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { sameAsNow } from '@/utils/sameAsNow'
import type { BotGroup, BotInfo, KeywordRule } from './bot.dto'

type EditedRule = Pick<KeywordRule, 'id' | 'keyword' | 'reply' | 'group_ids'> & { priority: string }

const emptyRule = (): EditedRule => ({ id: 0, keyword: '', reply: '', priority: '', group_ids: [] })

/** The keyword rules of the assistant's automatic replies. */
export function useKeywords() {
  const scope = usePage().page.query.scope === 'group' ? 'group' : 'private'
  const { data: items, loaded, failed, load: fetchList } = usePageData<KeywordRule[], [], KeywordRule[]>(async (): Promise<KeywordRule[] | ServerReply> => {
    const reply = await core.get<ServerReply>('member.bot.keywords', { scope })
    return isBotError(reply) ? reply : messagePayloadOf<{ items: KeywordRule[] }>(reply).items ?? []
  }, [])
  const limits = reactive({ keyword_per_scope: 50, keyword_max_len: 64, reply_max_len: 500 })
  const editor = ref<EditedRule>()
  const memberGroups = shallowRef<BotGroup[]>()
  /** The groups being selected, for `rule` or else for the rule in the editor. */
  const picker = ref<{ rule?: KeywordRule, selected: number[] }>()
  const { busy: saving, runExclusive } = useBusy()
  const post = idempotentPost(fetchList)

  const enabledCount = computed(() => items.value.filter(({ enabled }) => enabled === 1).length)

  async function fetchLimits() {
    const { limits: given } = messagePayloadOf<BotInfo>(await core.get('member.bot'))
    for (const name of ['keyword_per_scope', 'keyword_max_len', 'reply_max_len'] as const)
      limits[name] = given?.[name] || limits[name]
  }

  function openEditor(rule?: KeywordRule) {
    // Counts enabled rules, not all: at a limit of 50, 49 enabled and 20 stopped rules still leave
    // room for a new one. Existing rules open regardless.
    if (!rule && enabledCount.value >= limits.keyword_per_scope)
      return core.toast(`已达 ${limits.keyword_per_scope} 条上限`)
    // The copies keep edits out of the listed rule until they are saved. Priority 0 becomes an
    // empty field.
    editor.value = rule ? { ...rule, priority: String(rule.priority || ''), group_ids: [...rule.group_ids] } : emptyRule()
  }

  /** Tells later whether the editor still holds the same, so that only that is closed. */
  const sameEditor = () => sameAsNow(() => [editor.value, ...Object.values(editor.value ?? {})])

  // An id that isn't listed, such as 0 for a new rule, changes nothing here, so new rules appear
  // with the next fetchList.
  const show = (id: number, changes: Partial<KeywordRule>) => items.value = items.value.map(rule => rule.id === id ? { ...rule, ...changes } : rule)

  let lastRequest: Promise<unknown> = Promise.resolve()

  /**
   * Returns true if the server accepted the changes of a rule, or the new rule if `id` is 0. Each request holds the whole
   * rule, so it waits for the one before: otherwise it would bring the previous texts back.
   */
  function send(id: number, changes: Partial<KeywordRule>, op?: 'delete'): Promise<boolean> {
    const isAccepted = lastRequest.then(async () => {
      // Read when its turn comes, not when send is called: a switch to 0 queued behind a text
      // change finds the new text here, and its own enabled 0 wins over the row's. For id 0 the
      // rule consists of the changes alone.
      const { keyword, reply, priority, enabled } = { ...items.value.find(rule => rule.id === id), ...changes }
      const { group_ids } = changes
      // group_ids is sent only if it is among the changes, as JSON text. An empty array is truthy,
      // so it goes out as '[]' instead of being left out.
      const rule = op ? { op, id } : { id, scope, keyword, reply, priority, enabled, ...group_ids && { group_ids: JSON.stringify(group_ids) } }
      // Repeating a change to an existing rule writes the same values again; repeating one with id
      // 0 would ask for another new rule.
      const answer = await post<ServerReply>('member.bot.keywords', rule, { isRepeatable: id > 0 })
      if (isBotError(answer)) {
        core.report(answer, true)
        return false
      }
      show(id, changes)
      return true
    })
    // The caller still gets the failure through isAccepted. The queue swallows it, or later
    // requests would fail without being sent.
    lastRequest = isAccepted.catch(() => {})
    return isAccepted
  }

  function save() {
    const { id, priority, group_ids, ...texts } = editor.value!
    const [keyword, reply] = [texts.keyword.trim(), texts.reply.trim()]
    if (!keyword || keyword.length > limits.keyword_max_len)
      return core.toast(`关键字长度需 1-${limits.keyword_max_len}`)
    if (!reply || reply.length > limits.reply_max_len)
      return core.toast(`回复长度需 1-${limits.reply_max_len}`)
    if (/https?:\/\//i.test(reply))
      return core.toast('回复中不允许包含 URL')
    return runExclusive(async () => {
      // Taken before the wait, so an editor that was changed or reopened meanwhile stays open.
      const isUntouched = sameEditor()
      if (!await send(id, { keyword, reply, priority: toInteger(priority), enabled: 1, ...scope === 'group' && { group_ids } }))
        return
      if (isUntouched())
        editor.value = undefined
      core.toast('已保存', undefined, 'success')
      await fetchList()
    })
  }

  async function stop() {
    const { id } = editor.value!
    if (!await core.confirm('停用该关键字规则？保留历史可日后启用', '提示'))
      return
    await runExclusive(async () => {
      if (!await send(id, { enabled: 0 }, 'delete'))
        return
      if (editor.value?.id === id)
        editor.value = undefined
      await fetchList()
    })
  }

  // Isn't exclusive, so quick switches queue up in send. A refusal and a failed request both end
  // as false and restore the value of the row passed in.
  async function onToggle({ id, enabled }: KeywordRule, on: boolean) {
    show(id, { enabled: Number(on) })
    const isKept = await send(id, { enabled: Number(on) }).catch(() => false)
    if (!isKept)
      show(id, { enabled })
  }

  async function openGroupPicker(rule?: KeywordRule) {
    // The picker opens before the groups arrive; once loaded, they are kept for later openings.
    picker.value = { rule, selected: [...(rule ?? editor.value)?.group_ids ?? []] }
    if (memberGroups.value)
      return
    const { items: groups = [] } = messagePayloadOf<{ items: BotGroup[] }>(await core.get('member.bot.membergroups'))
    memberGroups.value = groups
  }

  function toggleGroup(id: number) {
    const { selected } = picker.value!
    picker.value = { ...picker.value!, selected: selected.includes(id) ? selected.filter(one => one !== id) : [...selected, id] }
  }

  const selectAllGroups = () => picker.value = { ...picker.value!, selected: [] }

  function confirmGroups() {
    const chosen = picker.value!
    const { rule, selected } = chosen
    if (!rule) {
      editor.value = { ...editor.value!, group_ids: [...selected] }
      picker.value = undefined
      return
    }
    return runExclusive(async () => {
      if (!await send(rule.id, { group_ids: selected }))
        return
      // toggleGroup and selectAllGroups put a new object in place, so a selection changed during
      // the request differs from chosen and stays open.
      if (picker.value === chosen)
        picker.value = undefined
      core.toast('已保存生效群', undefined, 'success')
      await fetchList()
    })
  }

  onLoad(() => Promise.all([fetchLimits(), fetchList()]))
  onPullDownRefresh(() => fetchList())

  return { scope, loaded, failed, fetchList, items, limits, enabledCount, editor, openEditor, saving, save, stop, onToggle, memberGroups, picker, openGroupPicker, toggleGroup, selectAllGroups, confirmGroups }
}
