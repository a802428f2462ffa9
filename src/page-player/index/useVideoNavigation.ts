import { ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isLate, speakingPage } from '@/core/requestOrigin'
import { shapeOf } from '@/core/shapes'
import { onceOnTop } from '@/platform/pages'
import type { PlayerReply, ShortVideo } from '../player.dto'
import { isComplete, withBatch, without, withRankPage, type Placing, type PlayList } from './playList'
import type { VideoRecords } from './useVideoRecords'

/** Lists may leave out anything but the id. */
type ListedVideo = Pick<ShortVideo, 'id'> & Partial<ShortVideo>

interface ListReply extends ServerReply {
  data?: { playList: ListedVideo[] }
}

const shape = shapeOf<ShortVideo>()

/** Moves through the videos, and loads more before the end of the list. */
export function useVideoNavigation({ state, settings, current, history, hasSettings, applySettings, ask, take }: VideoRecords, isAuthorMode: () => boolean) {
  /** key of the channel, empty until one is chosen */
  const showData = ref('')
  /** id of the video whose complete record is loading, 0 for none */
  const completing = ref(0)
  /** the server refused the last batch */
  const isRefused = ref(false)
  const requests = useLatestRequest()
  let loading: Promise<void> | undefined
  const { runExclusive } = useBusy()

  /** Makes the video at `index` current, by default the next one. */
  async function doPlayNext(index = state.value.item + 1): Promise<void> {
    if (!settings.value.microVideo)
      return
    const item = Math.max(0, index)
    const video = state.value.list[item]
    if (!video)
      return continueAtEnd(item)
    if (!isComplete(video) && history.has(video.id))
      return doPlayNext(item + 1)

    state.value = { ...state.value, item }
    if (isComplete(video))
      history.add(video.id)
    if (!isComplete(video) || !hasSettings())
      void complete(video)
    if (item === state.value.list.length - 1 && !state.value.last)
      void getPlayList('push')
  }

  /** Loads the complete record of a video. */
  async function complete(video: ShortVideo) {
    const { id } = video
    completing.value = id
    try {
      const reply = await ask(id)
      if (core.isServerReply(reply))
        refuse(id, reply)
      else
        // A video that came complete stays in its list, even if the server would play it alone.
        take({ ...reply as PlayerReply, ...isComplete(video) && { microVideo: settings.value.microVideo } })
    }
    finally {
      if (completing.value === id)
        completing.value = 0
    }
  }

  function refuse(id: number, reply: ServerReply) {
    const isGone = reply.redirect === ''
    if (isGone && state.value.list.length > 1)
      drop(id)
    // A video that can play without the reply just plays.
    else if (current.value?.id === id && (isGone || !isComplete(current.value)))
      core.report(reply, true)
  }

  /** Removes a deleted video, and moves on if it was the current one. */
  function drop(id: number) {
    const isCurrent = current.value?.id === id
    const end = state.value.item === state.value.list.length - 1
    state.value = without(state.value, id)
    if (isCurrent)
      void doPlayNext(end ? state.value.list.length : state.value.item)
  }

  /** At the end of the list: waits for a batch that is loading, tries the next one, then offers to start over. */
  async function continueAtEnd(item: number) {
    await loading
    if (!state.value.list[item] && !state.value.last)
      await getPlayList('push')
    if (state.value.list[item])
      return doPlayNext(item)
    if (isLate())
      return onceOnTop(speakingPage(), () => void continueAtEnd(item))
    await runExclusive(async () => {
      if (await core.confirm('是否从头观看？', '您已经观看完所有视频'))
        await startAgain()
      else if (!current.value)
        await core.back()
      else if (!isComplete(current.value))
        await complete(current.value)
    })
  }

  async function startAgain() {
    history.clear()
    if (!isAuthorMode() && !state.value.rankPage) {
      state.value = { ...state.value, last: false }
      return getRankList('push', true)
    }
    if (!state.value.list.length) {
      core.toast('已经观看完所有视频', 'back')
      return
    }
    await doPlayNext(0)
  }

  async function doPlayBack() {
    if (state.value.item > 0)
      await doPlayNext(state.value.item - 1)
    else if (settings.value.microVideo && !isAuthorMode())
      await getPlayList('append')
  }

  /** What a list leaves out of a video stays as it is known. */
  const filled = (video: ListedVideo): ShortVideo => ({ ...state.value.list.find(({ id }) => id === video.id) ?? shape.take({}), ...video })

  /** Loads a batch of videos, and drops it if a newer request was sent meanwhile. `isAsked`: the member asked for it. */
  async function fetchList(query: object, isAsked: boolean, arrive: (records: ShortVideo[]) => void | Promise<void>) {
    const isLatest = requests.begin()
    const reply = await core.get<ListReply>('mvideo/preview', { channel: showData.value, ...query }, { mask: isAsked, mayBeLost: true })
    if (!isLatest())
      return
    isRefused.value = reply.type !== 'success'
    if (!isRefused.value) {
      await arrive((reply.data?.playList ?? []).map(filled))
      return
    }
    state.value = { ...state.value, last: true }
    core.report(reply, isAsked)
  }

  /** Joins a request that is running, unless the member asked for a new one. */
  function load(isAsked: boolean, work: () => Promise<void>): Promise<void> {
    if (loading && !isAsked)
      return loading
    const mine = work().finally(() => {
      if (loading === mine)
        loading = undefined
    })
    loading = mine
    return mine
  }

  /** Doesn't wait for the next video: at the end of the list, that one waits for the request that has brought this list. */
  function show(next: PlayList) {
    const isMoved = next.item !== state.value.item || next.list[next.item]?.id !== current.value?.id
    state.value = next
    if (next.list.length)
      applySettings({ microVideo: true })
    if (isMoved && next.item >= 0)
      void doPlayNext(next.item)
  }

  async function getPlayList(placing: Placing) {
    const isAsked = placing !== 'push'
    if (isAuthorMode() || (!settings.value.microVideo && !isAsked))
      return
    if (state.value.rankPage)
      return getRankList(placing, isAsked)
    await load(isAsked, () => fetchList({}, isAsked, async (records) => {
      show(withBatch(state.value, records, placing))
      if (records.length || placing !== 'replace')
        return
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
      show(withRankPage(state.value, records, placing, fromStart))
      if (!records.length && placing === 'replace')
        core.toast('已观看完所有视频')
    })
  }

  /** Opens a channel from its beginning. */
  function openChannel(key: string) {
    showData.value = key
    state.value = { ...state.value, last: false, rankPage: 0 }
    return getPlayList('replace')
  }

  return { doPlayNext, doPlayBack, getPlayList, openChannel, drop, complete, completing, isRefused }
}
