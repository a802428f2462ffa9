/*
 * Runs one player page: it reads the page query, picks a way to start and returns the merged
 * records, navigation and channel functions. The records object holds the list and settings, and
 * navigation works on the same refs, so a change made on either side shows on the other. Loading
 * the page fills the query refs first, then start() opens an author's list, the stored feed or one
 * requested video. In the feed, the list is stored again with each new current video and when the
 * page hides or unloads, so a later visit can resume there.
 */
import { ref, watch } from 'vue'
import { core } from '@/core'
import { leadsAway } from '@/core/replies'
import { useEvent } from '@/platform/events'
import { onceOnTop, onHide, onLoad, onUnload, usePage } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { PLAY_LIST_KEY, playerStateKey } from '@/utils/media/shortVideos'
import type { PlayerReply, ShortVideo } from '../player.dto'
import { emptyList, restored, toKeep, withRequested, without, type PlayMode, type StoredPlayerState } from './playList'
import { useChannels } from './useChannels'
import type { OpenPanel } from './usePanels'
import { useVideoNavigation } from './useVideoNavigation'
import { useVideoRecords } from './useVideoRecords'

/** The player of a single video (for example from a chat), of the channels, or of an author's list. */
export function usePlayer(openPanel: OpenPanel) {
  const { page, isOnTop } = usePage()
  const records = useVideoRecords()
  const { state, settings, current, applySettings, ask, take, reload } = records
  const vid = ref(0)
  /** id of the comment to highlight */
  const cid = ref(0)
  const frompage = ref('')
  const fromuid = ref(0)
  const playmode = ref<PlayMode>('od')
  const failed = ref(false)
  const isAuthorMode = () => frompage.value === 'mine'
  const moving = useVideoNavigation(records, isAuthorMode)
  const channels = useChannels(moving.openChannel)
  // Taken once at setup. doVideoCache compares it with the uid at the time of writing, and stores
  // nothing once another member is logged in.
  const member = core.userinfo.uid
  let panel: string | undefined

  onLoad((query) => {
    vid.value = toInteger(query.vid)
    cid.value = toInteger(query.cid)
    fromuid.value = toInteger(query.uid)
    frompage.value = query.fp ?? ''
    panel = query.md
    // Fills in only an unset agentid; one that is already there wins over the query.
    core.agentid ||= toInteger(query.fromuid)
    void start()
  })

  // Reads its input from the refs, not from the query, so it can be called again after a failure.
  async function start() {
    failed.value = false
    try {
      await (isAuthorMode() ? openAuthorList() : openFeed())
    }
    catch (error) {
      // With a video already current, a failure such as a batch that didn't load leaves the player
      // usable. The error is thrown on in both cases.
      failed.value = !current.value
      throw error
    }
  }

  async function openAuthorList() {
    if (!vid.value) {
      core.toast('无效的视频编号', 'back')
      return
    }
    const list = await core.cacheread<ShortVideo[]>(PLAY_LIST_KEY)
    if (!list)
      return openRequested()
    // Has to come before doPlayNext, which returns at once unless microVideo is set.
    applySettings({ title: '短视频', microVideo: true })
    // `last` is true because the author's list is complete: reaching its end must not request a
    // batch.
    state.value = { ...emptyList, last: true, list }
    // If the list lacks the video, findIndex gives -1, which doPlayNext raises to 0, so the first
    // video plays.
    await moving.doPlayNext(list.findIndex(({ id }) => id === vid.value))
  }

  async function openFeed() {
    const stored = await core.cacheread<StoredPlayerState>(playerStateKey())
    const known = restored(stored)
    playmode.value = stored?.playMode ?? playmode.value
    // Until the requested video has arrived, none is current.
    if (known)
      state.value = { ...known, item: -1 }
    if (vid.value)
      return openRequested()
    void channels.loadChannels()
    if (!known)
      return moving.getPlayList('replace')
    applySettings({ title: '短视频', microVideo: true, commentable: stored?.commentable })
    await moving.doPlayNext(known.item)
    // If the restored video is the final one in the list, doPlayNext has already started a 'push'.
    // This call then joins that request instead of sending a second one.
    await moving.getPlayList('push')
  }

  async function openRequested() {
    const reply = await ask(vid.value)
    if (core.isServerReply(reply)) {
      failed.value = !leadsAway(reply, true)
      core.report(reply, true)
      return
    }
    // take() goes first: while no video is current it applies the settings of this reply, so the
    // microVideo checks below already speak about the requested video.
    const video = take(reply as PlayerReply)
    // A single video is played without the stored list.
    state.value = withRequested(settings.value.microVideo ? state.value : emptyList, video)
    if (settings.value.microVideo) {
      void channels.loadChannels()
      void moving.doPlayNext(state.value.item)
    }
    if (panel === 'comment')
      openPanel('commentPanel')
    else if (panel === 'share')
      openPanel('shareVideo')
  }

  useEvent('VideoRefresh', ({ vid }) => {
    if (vid === current.value?.id)
      void reload(vid)
  })

  // A player below other pages removes the video when it shows again.
  useEvent('removeVideo', ({ vid }) => {
    if (isOnTop())
      moving.drop(vid)
    else
      onceOnTop(page.id, () => moving.drop(vid))
    // doVideoCache writes nothing in author mode, so the stored feed would keep the removed video
    // without this.
    if (isAuthorMode())
      void forget(vid)
  })

  /** Removes a video from the stored list. */
  async function forget(vid: number) {
    const stored = await core.cacheread<StoredPlayerState>(playerStateKey())
    if (!stored)
      return
    const { list, item } = without({ ...emptyList, list: stored.list, item: stored.playItem }, vid)
    // videoIds is rebuilt from the shortened list so that the two stay in step, and playItem is
    // kept from going below 0.
    void core.cacheset(playerStateKey(), { ...stored, list, videoIds: list.map(({ id }) => id), playItem: Math.max(0, item) })
  }

  /** Stores the list for the next time. A single video doesn't overwrite it. */
  function doVideoCache() {
    const isOver = member !== core.userinfo.uid
    // openFeed sets item to -1 until the requested video arrives. Hiding the page in that time
    // must not replace the stored position, hence the check for a current video.
    if (isOver || isAuthorMode() || !current.value || !settings.value.microVideo)
      return
    void core.cacheset(playerStateKey(), {
      ...toKeep(state.value),
      playMode: playmode.value,
      microVideo: true,
      preLoad: false,
      commentable: settings.value.commentable,
      navItem: channels.pageSet.value.curKey,
    } satisfies StoredPlayerState)
  }

  // Phones may end the app without an event, so store with every change.
  watch(() => current.value?.id, doVideoCache)
  onHide(doVideoCache)
  onUnload(doVideoCache)

  return { ...records, ...moving, ...channels, vid, cid, fromuid, playmode, failed, isAuthorMode, start }
}

export type Player = ReturnType<typeof usePlayer>
