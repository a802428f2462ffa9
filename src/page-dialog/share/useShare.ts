/*
 * Sets up the share page from its query and joins the target lists with the two ways of sending.
 * Loading decides the mode and the message id, then fills the lists; afterwards each row gets its
 * button from the mode.
 */
import { computed, ref } from 'vue'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { useForwarding } from './useForwarding'
import { useSingleShare } from './useSingleShare'
import { type Target, type TargetView, useTargets } from './useTargets'

const views: Record<string, TargetView> = { friend: 'friend', group: 'group' }

/**
 * The page has two modes: sending one message with a tap on a target, or forwarding several messages to several
 * targets.
 */
export function useShare() {
  const mid = ref(0)
  const isForward = ref(false)
  const targets = useTargets(() => mid.value)
  const single = useSingleShare(targets)
  const { forward, choose, confirmForward } = useForwarding()

  onLoad((query) => {
    if (!core.userinfo.uid) {
      core.toast('请先登录', 'login')
      return
    }
    // Without a known mode, the page still forwards if no message id is given and the store holds
    // an active selection.
    isForward.value = ['each', 'merge'].includes(query.mode ?? '') || (!query.mid && forward.isActive)
    // 0 stands for "no message" and ends the setup below. The id must be set before the lists are
    // loaded, as their request reads it.
    mid.value = isForward.value ? forward.selectedMids[0] ?? 0 : positiveInteger(query.mid)
    if (!mid.value) {
      core.toast(isForward.value ? '未选择消息' : '无效的消息内容', 'back')
      return
    }
    if (!targets.showCached())
      void targets.load('dialog')
    if (!isForward.value)
      void single.start({ mid: mid.value, spct: query.spct || '分享内容', isOwn: query.fp === 'web' })
    // Switching to friends or groups triggers the watcher in `useTargets`, which loads that list.
    targets.view = views[query.tab ?? ''] ?? 'dialog'
  })

  const title = computed(() => isForward.value ? '转发到...' : targets.title)

  /** The text and action of a row's button. */
  function row(target: Target) {
    if (!isForward.value)
      return { action: '分享', quiet: single.isShared(target), onTap: () => single.doShare(target) }
    const isChosen = forward.isTarget(target)
    return { action: isChosen ? '已选' : '选择', quiet: !isChosen, wide: true, onTap: () => choose(target) }
  }

  return { isForward, title, targets, single, row, confirmForward }
}
