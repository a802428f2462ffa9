import { proxyRefs, reactive, ref, shallowRef } from 'vue'
import { praiseMoment } from '@/components/moments/moment/actions'
import { useMomentChanges } from '@/components/moments/moment/changes'
import type { MomentCategory } from '@/components/moments/moment/moment.dto'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { viewerKey } from '@/core/cache'
import type { ServerReply } from '@/core/reply.dto'
import { siteText } from '@/core/siteTexts'
import { useEvent } from '@/platform/events'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import type { AlbumFeed, FeedMoment } from './album.dto'
import { feedOf, type FeedMode } from './feeds'

/** More rows than these mean that the member has loaded further pages. */
const FIRST_PAGE_ROWS = 15

type CachedFeed = Partial<AlbumFeed> & { mode: FeedMode }

const emptyFeed = (): AlbumFeed => ({
  title: '',
  uid: 0,
  albumbgurl: core.static('bg_album.jpg?v=1'),
  member: { uid: 0, nickname: '', avatar: core.system.logo },
  albums: [],
  allowpost: false,
  location: true,
  tags: [],
  advsindex: 0,
})

/** The data and actions of a feed, shared by its three layouts. */
export function useFeed() {
  const page = usePage()
  const store = useRootStore()
  const feed = shallowRef(feedOf({}, 0))
  const data = shallowRef(emptyFeed())
  const filter = reactive({ tag: '', city: '', cid: 0 })
  const categoryList = shallowRef<MomentCategory[]>([])
  const loaded = ref(false)
  const list = usePagedList<FeedMoment>({ fetch, key: ({ id }) => id })
  useMomentChanges(list)
  // A category may have been added together with the new moment.
  useEvent('MomentPosted', () => void loadCategories())

  onLoad((query) => {
    feed.value = feedOf(query, store.userId)
    restore()
    void loadCategories()
  })

  // Reloads whenever the page is shown, unless the member has loaded further pages.
  onShow(() => {
    if (!loaded.value || (data.value.uid > 0 && list.rows.value.length <= FIRST_PAGE_ROWS))
      void list.refresh()
  })

  /** Shows the cached feed until the server has answered. */
  function restore() {
    const { mode, uid, cacheKey } = feed.value
    const title = mode === 'friends' ? siteText('text_friends_album') : ''
    const owner = uid || store.userId
    const member = owner === store.userId
      ? { uid: owner, nickname: store.userName, avatar: core.userinfo.avatar }
      : { uid: owner, nickname: '加载中...', avatar: core.system.logo }
    const kept = core.cachereadsync<CachedFeed>(viewerKey(cacheKey))
    data.value = { ...emptyFeed(), title, member }
    // The album and the timeline of a member share a cache key.
    if (kept?.mode === mode) {
      data.value = { ...data.value, ...kept }
      list.rows.value = kept.albums ?? []
    }
  }

  async function fetch(number: number) {
    const { mode, route, uid, cacheKey } = feed.value
    const requested = JSON.stringify(filter)
    const key = viewerKey(cacheKey)
    const reply = await core.get<AlbumFeed | ServerReply>(route, { page: number, uid, ...filter, myself: mode === 'timeline' })
    if (requested !== JSON.stringify(filter))
      return
    if (core.isServerReply(reply)) {
      core.report(reply, true)
      return
    }
    const { albums } = reply as AlbumFeed
    if (number === 1) {
      data.value = reply as AlbumFeed
      loaded.value = true
      page.setTitle(data.value.title)
      if (!filter.tag && !filter.city && !filter.cid)
        void core.cacheset(key, { ...reply, mode })
    }
    return { rows: albums }
  }

  async function loadCategories() {
    categoryList.value = (await core.get<{ data?: MomentCategory[] }>('album/categorieslist', { uid: feed.value.uid })).data ?? []
    // The member may have deleted the chosen one.
    if (filter.cid && !categoryList.value.some(({ id }) => id === filter.cid))
      void applyFilter({ cid: 0 })
  }

  function applyFilter(changes: Partial<typeof filter>) {
    Object.assign(filter, changes)
    return list.reset()
  }

  /** Pull-to-refresh also clears the chosen tag. */
  function refresh() {
    filter.tag = ''
    return list.refresh()
  }

  return proxyRefs({
    feed,
    data,
    filter,
    categoryList,
    loaded,
    list: { ...list, refresh },
    doPraise: praiseMoment,
    doTaptag: (tag: string) => applyFilter({ tag }),
    doTapCategory: (cid: number) => applyFilter({ cid }),
    doChangeCity: (city: string) => city === filter.city ? undefined : applyFilter({ city }),
    showCover: (albumbgurl: string) => { data.value = { ...data.value, albumbgurl } },
  })
}

export type MomentFeed = ReturnType<typeof useFeed>

/** The site's advert appears once in each feed, after the moment whose index the server gives. */
export const isBeforeAdvert = ({ data, list }: MomentFeed, moment: FeedMoment) =>
  data.advsindex > 0 && list.rows.value[data.advsindex]?.id === moment.id
