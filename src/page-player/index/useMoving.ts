/*
 * Moves through the list and keeps it filled. `doPlayNext` makes an entry current, asks for its
 * details if they are incomplete and loads more once the last entry is reached. Replies pass
 * through `fetchList` to `show`, which replaces the list and moves on if the current video
 * changed. When the channel has nothing left, the ranking takes over, and `rankPage` then sends
 * further requests there. `question` and `underWay` keep overlapping requests apart.
 */
import { ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { PlayerReply, ShortVideo } from '../player.dto'
import { isComplete, withBatch, without, withRankPage, type Placing, type PlayList } from './playList'
import type { Records } from './useRecords'

interface ListReply extends ServerReply {
  data?: { playList: ShortVideo[] }
}

/** Goes from video to video, and fetches more before the last one. */
export function useMoving({ state, settings, current, history, applySettings, ask, take }: Records, isAuthorMode: () => boolean) {
  /** key of the channel, empty until one is chosen */
  const showData = ref('')
  /** replies to an earlier question than this are late */
  let question = 0
  let underWay: Promise<void> | undefined
  // True while the dialog is open or its answer is being carried out, so that swiping on does not
  // ask twice.
  let asking = false

  /** Makes an entry current, the next one unless said otherwise. */
  async function doPlayNext(index = state.value.item + 1): Promise<void> {
    if (!settings.value.microVideo)
      return
    const item = Math.max(0, index)
    const video = state.value.list[item]
    if (!video)
      return goOn(item)
    // An entry without details that was already watched is skipped, such as one that a ranking
    // page brings back.
    if (!isComplete(video) && history.has(video.id))
      return doPlayNext(item + 1)

    state.value = { ...state.value, item }
    if (isComplete(video))
      history.add(video.id)
    else
      void complete(video)
    // Reaching the last entry fetches the next batch ahead of time.
    if (item === state.value.list.length - 1 && !state.value.last)
      void getPlayList('push')
  }

  /** Asks for everything about a video. */
  async function complete({ id }: ShortVideo) {
    const reply = await ask(id)
    if (!core.isServerReply(reply))
      take(reply as PlayerReply)
    else if (reply.redirect === '' && state.value.list.length > 1)
      drop(id)
    else if (current.value?.id === id)
      core.report(reply, true)
  }

  /** For a video that is no more. */
  function drop(id: number) {
    // Both values are read before the removal, which shifts the positions.
    const isCurrent = current.value?.id === id
    const end = state.value.item === state.value.list.length - 1
    state.value = without(state.value, id)
    // After removal the same index holds the next video. If the last of three was dropped, index 2
    // is now past the end, so `goOn` looks for more.
    if (isCurrent)
      void doPlayNext(end ? state.value.list.length : state.value.item)
  }

  /** Behind the last entry: what is on its way may bring another one. */
  async function goOn(item: number) {
    await (underWay ?? (state.value.last ? undefined : getPlayList('push')))
    if (state.value.list[item])
      return doPlayNext(item)
    if (asking)
      return
    asking = true
    try {
      if (await core.confirm('是否从头观看？', '您已经观看完所有视频'))
        await startAgain()
      else if (!state.value.list.length)
        await core.back()
    }
    finally {
      asking = false
    }
  }

  async function startAgain() {
    // The first restart turns to the ranking. Once that is in use, or in author mode, the loaded
    // list plays again from its top.
    if (!isAuthorMode() && !state.value.rankPage) {
      state.value = { ...state.value, last: false }
      return getRankList('push', true)
    }
    if (!state.value.list.length) {
      core.toast('已经观看完所有视频', 'back')
      return
    }
    // Otherwise `doPlayNext` would skip watched entries that lack details.
    history.clear()
    await doPlayNext(0)
  }

  async function doPlayBack() {
    if (state.value.item > 0)
      await doPlayNext(state.value.item - 1)
    else if (settings.value.microVideo && !isAuthorMode())
      await getPlayList('append')
  }

  /** One list at a time; what the member asks for supersedes what loads by itself. */
  async function fetchList(query: object, isAsked: boolean, arrive: (records: ShortVideo[]) => void | Promise<void>) {
    const mine = ++question
    const reply = await core.get<ListReply>('mvideo/preview', { channel: showData.value, ...query }, { mask: isAsked })
    // A newer question was asked meanwhile, so this reply must not touch the list.
    if (mine !== question)
      return
    if (reply.type === 'success') {
      await arrive(reply.data?.playList ?? [])
      return
    }
    // After a failure, reaching the last entry no longer fetches by itself.
    state.value = { ...state.value, last: true }
    core.report(reply, isAsked)
  }

  function load(isAsked: boolean, work: () => Promise<void>): Promise<void> {
    // A load that nobody asked for joins the running one instead of starting a second.
    if (underWay && !isAsked)
      return underWay
    const mine = work().finally(() => {
      // A requested load may have taken this one's place, and its promise must not be cleared by
      // the older one.
      if (underWay === mine)
        underWay = undefined
    })
    underWay = mine
    return mine
  }

  async function show(next: PlayList) {
    // Compared before the state is replaced. The id counts as well, since a new list can have a
    // different video at the same index.
    const isMoved = next.item !== state.value.item || next.list[next.item]?.id !== current.value?.id
    state.value = next
    // Has to come before `doPlayNext`, which does nothing while `microVideo` is off.
    if (next.list.length)
      applySettings({ microVideo: true })
    if (isMoved && next.item >= 0)
      await doPlayNext(next.item)
  }

  async function getPlayList(placing: Placing) {
    const isAsked = placing !== 'push'
    if (isAuthorMode() || (!settings.value.microVideo && !isAsked))
      return
    if (state.value.rankPage)
      return getRankList(placing, isAsked)
    await load(isAsked, () => fetchList({}, isAsked, async (records) => {
      await show(withBatch(state.value, records, placing))
      if (records.length || placing !== 'replace')
        return
      // `withBatch` marked the end of the empty channel, but the ranking may still have videos.
      // `rank` is called directly because this already runs inside a load.
      state.value = { ...state.value, last: false }
      await rank(placing, true)
    }))
  }

  async function getRankList(placing: Placing, fromStart: boolean) {
    if (state.value.rankPage && state.value.last) {
      core.toast('已观看完所有视频')
      return
    }
    await load(fromStart, () => rank(placing, fromStart))
  }

  function rank(placing: Placing, fromStart: boolean) {
    return fetchList({ rank: 1, page: state.value.rankPage + 1 }, fromStart, async (records) => {
      await show(withRankPage(state.value, records, placing, fromStart))
      if (!records.length && placing === 'replace')
        core.toast('已观看完所有视频')
    })
  }

  /** Another channel, from its beginning. */
  function openChannel(key: string) {
    showData.value = key
    // Resetting `rankPage` sends the request to the channel and not to the ranking. The old videos
    // stay until the reply arrives.
    state.value = { ...state.value, last: false, rankPage: 0 }
    return getPlayList('replace')
  }

  return { doPlayNext, doPlayBack, getPlayList, openChannel, drop, complete }
}
