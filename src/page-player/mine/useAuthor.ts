/*
 * Loads an author's page, keeps the four video lists behind its tabs, and handles following,
 * choosing a tag and opening the player. `onLoad` settles the uid, then one request brings the
 * member and the first public videos; further pages go through `fetch` with the same uid. A follow
 * is written back into `data`, and two events keep the loaded lists current.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { usePagedList, type PagedRows } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { PLAY_LIST_KEY } from '@/utils/media/shortVideos'
import type { AuthorVideoReply, ShortVideo, VideoTab } from '../player.dto'

interface TabReply extends ServerReply {
  data?: ShortVideo[]
}

/** An author's videos. Authors themselves also see their private, collected and liked ones. */
export function useAuthor() {
  const { data, failed, load } = usePageData(() => core.get<AuthorVideoReply | ServerReply>('mvideo/mine', { uid }))
  const current = ref<VideoTab>('public')
  const curTag = ref('')
  const { busy, runExclusive } = useBusy()
  const isOwn = computed(() => core.userinfo.uid > 0 && data.value?.member.uid === core.userinfo.uid)
  const lists: Record<VideoTab, PagedRows<ShortVideo>> = { public: tab('public'), hidden: tab('hidden'), collection: tab('collection'), love: tab('love') }
  // Read when a request is made, not when the lists are created, so `onLoad` must set it before
  // `initData` runs.
  let uid = 0

  function tab(show: VideoTab) {
    return usePagedList<ShortVideo>({
      key: ({ id }) => id,
      async fetch(page) {
        // Spreading `false` adds nothing, so `tag` is sent for the collection tab alone.
        const reply = await core.get<TabReply>('mvideo/mine', { show, uid, page, ...show === 'collection' && { tag: curTag.value } })
        if (reply.type === 'success')
          return { rows: reply.data ?? [] }
        core.report(reply)
      },
    })
  }

  onLoad((query) => {
    // Without a usable uid in the query, the page shows the signed-in member.
    uid = toInteger(query.uid) || core.userinfo.uid
    void initData()
  })

  async function initData() {
    const reply = await load()
    // The page's reply already carries public videos, which become the rows the list starts with.
    if (reply)
      lists.public.start({ rows: reply.playList })
  }

  function doTag(tag: string) {
    // `fetch` reads the tag when it runs, so it must be set before the reset.
    curTag.value = tag
    void lists.collection.reset()
  }

  const doFollow = () => runExclusive(async () => {
    const member = data.value?.member
    if (!member || isOwn.value)
      return
    const { followed } = member
    // The state before the tap decides: a followed author gets `unfollow: 1`, and `fans` then
    // drops by one.
    const reply = await core.post<ServerReply>('mvideo/follow', { uid: member.uid, unfollow: followed ? 1 : 0 })
    if (reply.type === 'success')
      data.value = { ...data.value!, member: { ...member, followed: !followed, fans: member.fans + (followed ? -1 : 1) } }
    core.report(reply)
  })

  /** Opens the player with the tab's list, at the tapped video. */
  async function doPlay(vid: number) {
    // The player opens only after the list has been stored under the key.
    if (await core.cacheset(PLAY_LIST_KEY, lists[current.value].rows.value))
      core.navito('player/index', { vid, fp: 'mine', uid })
  }

  useEvent('removeVideo', ({ vid }) => {
    if (isOwn.value)
      Object.values(lists).forEach(list => list.remove(vid))
  })
  useEvent('VideoRefresh', () => {
    // A list with no rows that isn't finished was never loaded and is skipped; an empty finished
    // one may have gained videos.
    const known = Object.values(lists).filter(({ rows, finished }) => rows.value.length || finished.value)
    void Promise.all(known.map(list => list.refresh()))
  })

  return { data, failed, current, curTag, busy, isOwn, lists, initData, doTag, doFollow, doPlay }
}
