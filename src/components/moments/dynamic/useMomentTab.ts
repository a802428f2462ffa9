import { ref, shallowRef, watch } from 'vue'
import { useMomentChanges } from '@/components/moments/moment/changes'
import type { Moment } from '@/components/moments/moment/moment.dto'
import { useBusy } from '@/composables/useBusy'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { viewerKey } from '@/core/cache'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import type { GroupRow, MomentList, MomentLists, MomentTabData, MomentTabNav } from './dynamic.dto'

const CACHE_KEY = 'zud_velmora_moments'

/** The views of the tab. Each change of `refresh` reloads them. */
export function useMomentTab(refresh: () => number) {
  const navs = shallowRef<MomentTabNav[]>([])
  /** position of the highlighted navigation item; links may share an id */
  const active = ref(-1)
  /** id of the current view; empty for none */
  const cur = ref('')
  const { busy: loading, runExclusive } = useBusy()
  const loaded = ref(false)
  const failed = ref(false)
  const tags = shallowRef<string[]>([])
  const hasLocation = ref(false)
  /** the topic that filters the square; empty for all */
  const tag = ref('')

  const byId = ({ id }: { id: number }) => id
  const square = usePagedList<Moment>({ fetch: page => fetchPage<Moment>('square', page), key: byId })
  const albums = usePagedList<Moment>({ fetch: page => fetchPage<Moment>('albums', page), key: byId })
  const discovery = shallowRef<MomentTabData['data']['discovery']>([])
  const groups = usePagedList<GroupRow>({ fetch: page => fetchPage<GroupRow>('groups', page), key: byId })
  /** the cached copy and its key */
  let copy: { key: string, data: MomentTabData } | undefined
  useMomentChanges(square)
  useMomentChanges(albums)

  /** @shaped */
  async function fetchPage<Row>(name: keyof MomentLists, page: number) {
    const reply = await core.ask<MomentList<Row>>('moment/fetch', { tag: tag.value, cid: name, page }, { method: 'POST', stay: true })
    return reply && pageOf(reply)
  }

  const pageOf = <Row>({ list, loadmore }: MomentList<Row>) => ({ rows: list, more: loadmore })

  function apply({ navs: found, data }: MomentTabData) {
    navs.value = found
    tag.value = ''
    tags.value = data.square.tags
    hasLocation.value = data.square.location
    discovery.value = data.discovery
    square.start(pageOf(data.square))
    albums.start(pageOf(data.albums))
    groups.start(pageOf(data.groups))
    loaded.value = true
    const position = found.findIndex(({ id, url }) => id === cur.value && !url)
    if (position >= 0)
      active.value = position
    else
      select(found.findIndex(({ url }) => !url))
  }

  /** Shows the cached copy if there is one, and loads from the server otherwise. */
  async function init() {
    const key = viewerKey(CACHE_KEY)
    const kept = await core.cacheread<MomentTabData>(key)
    if (kept && !loaded.value) {
      copy = { key, data: kept }
      apply(kept)
    }
    else if (!kept) {
      await reload()
    }
  }

  function keep(key: string, data: MomentTabData) {
    copy = { key, data }
    void core.cacheset(key, data)
  }

  /** Applies a change to the cached copy, so that the next start shows it too. */
  function updateCopy(change: (list: Moment[]) => Moment[]) {
    if (!copy)
      return
    const { key, data: { navs, data } } = copy
    const changed = (list: MomentList<Moment>) => ({ ...list, list: change(list.list) })
    keep(key, { navs, data: { ...data, square: { ...data.square, ...changed(data.square) }, albums: changed(data.albums) } })
  }
  useEvent('MomentChanged', changes => updateCopy(list => list.map(moment => moment.id === changes.id ? { ...moment, ...changes } : moment)))
  useEvent('MomentRemoved', ({ id }) => updateCopy(list => list.filter(moment => moment.id !== id)))
  // Only the server knows the position of the new moment, so discard the copy.
  useEvent('MomentPosted', () => {
    core.cacheremove(viewerKey(CACHE_KEY))
    copy = undefined
  })

  const reload = () => runExclusive(async () => {
    failed.value = false
    const key = viewerKey(CACHE_KEY)
    try {
      const reply = await core.get<MomentTabData | ServerReply>('moment')
      if ('type' in reply) {
        failed.value = !loaded.value
        core.report(reply)
        return
      }
      apply(reply as MomentTabData)
      keep(key, reply as MomentTabData)
    }
    catch (error) {
      failed.value = !loaded.value
      throw error
    }
  })

  function select(position: number) {
    const nav = navs.value[position]
    if (nav?.url) {
      core.navito(nav.url)
    }
    else if (nav) {
      active.value = position
      cur.value = nav.id
    }
  }

  function selectTag(chosen: string) {
    tag.value = chosen
    return square.reset()
  }

  void init()
  // The list of members nearby reloads itself.
  watch(refresh, () => cur.value !== 'nears' && reload())

  return { navs, active, cur, loaded, loading, failed, tags, hasLocation, tag, square, albums, groups, discovery, reload, select, selectTag }
}
