import { nextTick, reactive, ref } from 'vue'
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import type { DetectPage, DetectRows } from './detect.dto'

export type TabKey = keyof DetectRows

const tabs: { key: TabKey, name: string }[] = [
  { key: 'text', name: '敏感信息' },
  { key: 'nears', name: '附近的人' },
  { key: 'moment', name: '动态' },
  { key: 'comment', name: '评论' },
]

type Rows<Key extends TabKey> = DetectPage<DetectRows[Key]>

function useDetectList<Key extends TabKey>(fetch: (page: number) => Promise<Rows<Key> | ServerReply>, ends?: (page: number) => boolean) {
  return useTitledList<Rows<Key>, DetectRows[Key]>({ title: '内容审核', fetch, rows: reply => reply.list, ends })
}

/** Four lists. Each is loaded when its tab is first selected, and shown after that. */
export function useTabs() {
  const { scrollTo, scrollElement } = usePage()
  // `page === 1`: a refusal of the first page closes the page, because only reviewers may use it.
  const { title, list: text } = useDetectList<'text'>(page => core.get<Rows<'text'>>('detect/text', { page }), page => page === 1)
  const lists = {
    text,
    nears: useDetectList<'nears'>(page => core.get<Rows<'nears'>>('detect/nears', { page })).list,
    moment: useDetectList<'moment'>(page => core.get<Rows<'moment'>>('detect/moment', { page })).list,
    comment: useDetectList<'comment'>(page => core.get<Rows<'comment'>>('detect/comment', { page })).list,
  }

  /** the tab that was tapped */
  const chosen = ref<TabKey>('text')
  /** the tab whose list is shown */
  const cateCur = ref<TabKey>('text')
  const seen = reactive(new Set<TabKey>(['text']))
  /** scroll positions of the tabs in px */
  const scrollPositions = new Map<TabKey, number>()

  async function choose(key: TabKey) {
    chosen.value = key
    if (!seen.has(key))
      await lists[key].refresh()
    if (chosen.value !== key || cateCur.value === key)
      return
    if (!seen.has(key) && lists[key].failed.value)
      chosen.value = cateCur.value
    else
      await show(key)
  }

  async function show(key: TabKey) {
    scrollPositions.set(cateCur.value, scrollElement()?.scrollTop ?? 0)
    seen.add(key)
    cateCur.value = key
    await nextTick()
    scrollTo(scrollPositions.get(key) ?? 0)
  }

  return { tabs, title, lists, chosen, cateCur, seen, choose }
}
