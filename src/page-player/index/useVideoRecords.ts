import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import type { PlayerReply, PlayerSettings, ShortVideo } from '../player.dto'
import { changed, emptyList } from './playList'

const settingsBefore: PlayerSettings = { title: '视频播放', autoplay: true, downable: true, microVideo: false, publishable: false, commentable: false, viewauthor: false }

/** The list of videos, the current one, and the complete records that the server sends for single videos. */
export function useVideoRecords() {
  const page = usePage()
  const state = shallowRef(emptyList)
  const settings = ref(settingsBefore)
  const current = computed<ShortVideo | undefined>(() => state.value.list[state.value.item])
  /** ids of the videos that were current with a complete record */
  const history = new Set<number>()
  /** The server has told what the member may do in the player, which lists don't. */
  let hasSettings = false

  function change(id: number, changes: Partial<ShortVideo>) {
    state.value = changed(state.value, id, changes)
  }

  function applySettings(changes: Partial<PlayerSettings>) {
    const next = { ...settings.value, ...changes }
    settings.value = next.microVideo ? { ...next, autoplay: true, viewauthor: true } : next
    page.setTitle(settings.value.title)
  }

  const ask = (vid: number, options = {}) => core.get<PlayerReply | ServerReply>('player', { vid }, options)

  /** Applies a reply to the video it belongs to, even if another one is current by now. */
  function take({ video, shareinfo, ...about }: PlayerReply): ShortVideo {
    const record = { ...video, shareinfo }
    history.add(record.id)
    change(record.id, record)
    if (!current.value || current.value.id === record.id) {
      hasSettings = true
      applySettings({ downable: true, ...about })
    }
    return record
  }

  /** Reloads a video that has changed. */
  async function reload(vid: number) {
    const reply = await ask(vid)
    if (core.isServerReply(reply))
      core.report(reply, true)
    else
      take(reply as PlayerReply)
  }

  return { state, settings, current, history, hasSettings: () => hasSettings, change, applySettings, ask, take, reload }
}

export type VideoRecords = ReturnType<typeof useVideoRecords>
