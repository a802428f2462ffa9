import { nextTick, reactive, ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { useTitledList } from '@/composables/useTitledList'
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

/** Four lists, each read when its tab is first chosen and shown once it is there. */
export function useTabs() {
  const { scrollTo, scrollElement } = usePage()
  // Whoever is no reviewer has nothing to do here.
  const { title, list: text } = useDetectList<'text'>(page => core.get<Rows<'text'>>('detect/text', { page }), page => page === 1)
  const lists = {
    text,
    nears: useDetectList<'nears'>(page => core.get<Rows<'nears'>>('detect/nears', { page })).list,
    moment: useDetectList<'moment'>(page => core.get<Rows<'moment'>>('detect/moment', { page })).list,
    comment: useDetectList<'comment'>(page => core.get<Rows<'comment'>>('detect/comment', { page })).list,
  }

  /** the tab that was tapped */
  const chosen = ref<TabKey>('text')
  /** the one that is shown */
  const cateCur = ref<TabKey>('text')
  const seen = reactive(new Set<TabKey>(['text']))
  /** px, where each was left */
  const places = new Map<TabKey, number>()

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
    places.set(cateCur.value, scrollElement()?.scrollTop ?? 0)
    seen.add(key)
    cateCur.value = key
    await nextTick()
    scrollTo(places.get(key) ?? 0)
  }

  return { tabs, title, lists, chosen, cateCur, seen, choose }
}
