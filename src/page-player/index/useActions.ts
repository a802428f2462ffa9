/*
 * Carries out what the member does with the current video: marking, tagging, hiding, deleting,
 * posting and visiting its author. An action takes the video's id first, waits for the server and
 * then changes the list entry with that id or emits an event for it. Collecting a video can open
 * the tag prompt; `doAppre` then leaves the id in `collected`, where `doTag` finds it.
 */
import { computed, reactive, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { toggle } from '@/utils/requests/toggle'
import { sameAsNow } from '@/utils/sameAsNow'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import type { PlayerReply, ShortVideo } from '../player.dto'
import type { OpenPanel } from './usePanels'
import type { Player } from './usePlayer'

interface MarkReply extends ServerReply {
  /**
   * An `action` of 'cancel' means that the mark was taken off; anything else counts as set.
   */
  data?: { action?: string, author?: number, tag?: string }
}

/** ms that the offer to add a tag stays */
const PROMPT_TIME = 3500

/**
 * The member's actions on the current video. A reply is applied to the video it was sent for, even if another one is
 * current by then.
 */
export function useActions(player: Player, openPanel: OpenPanel) {
  const { state, settings, current, change, ask, fromuid, isAuthorMode } = player
  const tags = reactive({ show: false, value: '', autoTag: true })
  const hidePrompt = useDelay(() => tags.show = false, PROMPT_TIME)
  // Keys of the work in progress, reactive so that `busy` follows it.
  const pending = reactive(new Set<string>())
  const busy = computed(() => pending.has('tag'))
  /** id of the video to tag */
  let collected = 0

  // The prompt belongs to the video that was just collected, so it closes when another one becomes
  // current.
  watch(() => current.value?.id, () => tags.show = false)

  /** Runs one request per key at a time. */
  async function once(key: string, work: () => Promise<void>) {
    // A repeated call is dropped, not queued.
    if (pending.has(key))
      return
    pending.add(key)
    try {
      await work()
    }
    finally {
      // Also runs when the work throws; otherwise the key would stay blocked.
      pending.delete(key)
    }
  }

  // Fetches the marks and counts again, writes them to the list and returns the marks. If the
  // server refuses, the result is empty and the list stays as it is.
  async function loadMarks(vid: number): Promise<Partial<ShortVideo>> {
    const reply = await ask(vid, { quiet: true })
    if (core.isServerReply(reply))
      return {}
    // This `collected` is the video's mark and hides the outer variable of that name, which holds
    // an id.
    const { loved, loves, collected, collection } = (reply as PlayerReply).video
    change(vid, { loved, loves, collected, collection })
    return { loved, collected }
  }

  async function doAppre(kind: 'love' | 'collect') {
    if (!current.value)
      return
    const { id } = current.value
    const mark = kind === 'love' ? 'loved' : 'collected'
    const reply = await toggle<MarkReply>(`mvideo/${kind}`, { vid: id }, { isOn: current.value[mark], load: async () => (await loadMarks(id))[mark] })
    // Looked up again after the wait, because the list may have changed and `loadMarks` may have
    // renewed the entry.
    const video = state.value.list.find(video => video.id === id)
    if (reply && reply.type !== 'success') {
      core.report(reply)
      return
    }
    if (!reply || !video)
      return
    const { action, author = 0, tag } = reply.data ?? {}
    const isOn = action !== 'cancel'
    // On another phone the member may have done the same already.
    const step = Number(isOn) - Number(Boolean(video[mark]))
    // With 7 loves and no mark yet, a reply that sets it gives a step of 1 - 0 and 8 loves. If the
    // entry is already marked, the step is 1 - 1 and the count stays at 7.
    change(id, kind === 'love' ? { loved: isOn, loves: video.loves + step } : { collected: isOn, collection: video.collection + step })
    if (kind === 'collect' && action === 'collect' && author > 0 && !tag && current.value?.id === id) {
      collected = id
      tags.show = true
      hidePrompt.restart()
    }
  }

  const doTag = () => once('tag', async () => {
    const tag = tags.value.trim()
    if (!tag) {
      core.toast('请输入标签')
      return
    }
    const isUntouched = sameAsNow(() => [collected, tags.value])
    const reply = await core.post<ServerReply>('mvideo/tag', { vid: collected, autoTag: tags.autoTag ? 1 : 0, tag })
    if (reply.type !== 'success')
      return
    if (isUntouched()) {
      // Naming 'addTag' as the own panel keeps this late answer from closing another panel that
      // was opened meanwhile.
      openPanel(undefined, 'addTag')
      Object.assign(tags, { value: '', show: false })
    }
    core.report(reply)
  })

  async function hideVideo() {
    // Kept from before the dialog, since another video may be current when the member confirms.
    const id = current.value?.id
    if (!id || !await core.confirm('设为私密后他人无法通过短视频浏览该视频', '设为私密'))
      return
    const reply = await changeOrReload(core.get<ServerReply>('mvideo/disable', { vid: id }), () => emit('VideoRefresh', { vid: id }))
    if (reply.type !== 'success') {
      core.report(reply)
      return
    }
    openPanel(undefined, 'shareVideo')
    emit('VideoRefresh', { vid: id })
  }

  async function removeVideo() {
    const id = current.value?.id
    if (!id || !await core.confirm('删除后该视频的所有数据都将清除且不可恢复', '确定要删除？'))
      return
    const reply = await changeOrReload(core.get<ServerReply>('mvideo/remove', { vid: id }), () => emit('VideoRefresh', { vid: id }))
    if (reply.type !== 'success') {
      core.report(reply)
      return
    }
    openPanel(undefined, 'shareVideo')
    emit('removeVideo', { vid: id })
  }

  function doVideoPost() {
    if (current.value?.mStatus === 2)
      core.toast('您的作品正在审核中')
    else
      core.navito('album/post', { vid: current.value?.id, fp: 'player' })
  }

  /** Opens an author's page, or goes back to it if the player was opened from there. */
  function openAuthor(uid?: number) {
    // Without a `uid` the member's own page is meant, which needs a sign-in.
    if (!uid && !requireSignIn())
      return
    if (isAuthorMode() && fromuid.value === (uid ?? core.userinfo.uid))
      void core.back()
    else
      core.navito('player/mine', uid ? { uid, fp: 'player', vid: current.value?.id } : {})
  }

  // `once` is handed out too, so that other work can share the same set of keys.
  return { settings, tags, busy, once, doAppre, doTag, hideVideo, removeVideo, doVideoPost, openAuthor }
}

export type Actions = ReturnType<typeof useActions>
