/*
 * Keeps the ids of the selected messages and runs the joint actions on them. Messages are looked
 * up by id only when an action starts, so rows may change or disappear in the meantime. `deleting`
 * and `forwarding` lock the two actions against each other and against a second tap. Forwarding
 * hands the messages to a store and continues on another page, while deleting stays here and keeps
 * the failed messages selected.
 */
import { computed, reactive, watchEffect } from 'vue'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import { siteText } from '@/core/siteTexts'
import { onBackPress, onShow, onUnload } from '@/platform/pages'
import { showActionSheet } from '@/platform/ui'
import { type ChatMessage, type DialogType, isNotice, kinds } from '@/shared/chat'
import { filterByMode, FORWARD_MAX_BATCH, type ForwardMode, isRecalled } from '@/shared/chat/forwardRules'
import { useMultiForwardStore } from '@/store/multiForward'
import { multiCancelChat } from '../../forwarding/forwardRunners'
import { announceCancelled, announceUnknownOutcome, recallModeOf, withUnknownRecall } from '../conversation/recalling'
import { storedId } from '../conversation/rows'
import type { Messages } from '../conversation/useMessages'

const unselectable: number[] = [kinds.system, kinds.walletNotice, kinds.taskNotice]

/**
 * Needs an id from the server, because forwarding and deleting refer to messages by it.
 */
export const isMultiSelectAllowed = (message: ChatMessage, conversation: { type: DialogType }) =>
  !isNotice(conversation) && storedId(message) > 0 && message.uid !== 0 && !unselectable.includes(message.highmode) && !isRecalled(message)

/** Selecting several messages, to forward, recall or delete them together. */
export function useMultiSelect({ chat, findMessage, changeRows }: Messages) {
  const multiSelect = reactive({
    active: false,
    /** in the order of their selection */
    selectedIds: [] as number[],
    deleting: false,
    /** the forward menu or the page with the targets is open */
    forwarding: false,
  })
  const forward = useMultiForwardStore()
  const withProgressMask = useProgressMask()

  const isBusy = () => multiSelect.deleting || multiSelect.forwarding
  const canMultiForward = computed(() => multiSelect.selectedIds.length > 0 && multiSelect.selectedIds.length <= FORWARD_MAX_BATCH && !isBusy())
  const isMessageSelected = (message: ChatMessage) => multiSelect.selectedIds.includes(storedId(message))

  // Ids keep the order of the taps: with 1, 2 and 3 selected, tapping 2 leaves 1 and 3, and
  // tapping it again gives 1, 3, 2.
  function toggleSelectMessage(message: ChatMessage) {
    const id = storedId(message)
    const { selectedIds } = multiSelect
    if (isMultiSelectAllowed(message, chat))
      multiSelect.selectedIds = selectedIds.includes(id) ? selectedIds.filter(other => other !== id) : [...selectedIds, id]
  }

  function doEnterMultiSelect(message: ChatMessage) {
    Object.assign(multiSelect, { active: true, selectedIds: [], deleting: false })
    toggleSelectMessage(message)
  }

  /** Does nothing while messages are being deleted. */
  function exitMultiSelect() {
    if (!multiSelect.deleting)
      Object.assign(multiSelect, { active: false, selectedIds: [] })
  }

  /** Without messages that were deleted after their selection. */
  const collectSelectedMessages = () => multiSelect.selectedIds.flatMap(id => findMessage(id) ?? [])

  async function doMultiForward() {
    if (isBusy())
      return
    const { length } = multiSelect.selectedIds
    // The busy case has already returned, so only the number of messages can be wrong here: none,
    // or more than the limit.
    if (!canMultiForward.value) {
      core.toast(length ? siteText('text_forward_limit', { count: FORWARD_MAX_BATCH }) : siteText('text_forward_no_selection'))
      return
    }
    multiSelect.forwarding = true
    const choice = await showActionSheet([siteText('text_forward_each'), siteText('text_forward_merge')])
    // The choice is an index, so 0 is a valid answer ("each") and only undefined means cancelled.
    // After a successful start the lock stays on until the page is shown again.
    multiSelect.forwarding = choice !== undefined && enterForwardFlow(choice ? 'merge' : 'each')
  }

  /** False when none of the messages can be forwarded in this mode. */
  function enterForwardFlow(mode: ForwardMode): boolean {
    const chosen = collectSelectedMessages()
    if (!chosen.length) {
      core.toast('所选消息已不存在，请重新选择')
      return false
    }
    const { kept, skipped } = filterByMode(chosen, mode)
    if (!kept.length) {
      core.toast(mode === 'merge' ? '所选消息均不支持合并转发' : '所选消息均不支持转发')
      return false
    }
    if (skipped.length)
      core.toast(`已跳过 ${skipped.length} 条${mode === 'merge' ? '不可合并' : '不可转发'}的消息`)
    // The target page gets only the mode in its address, so the store has to be filled before
    // navigating.
    forward.enterForward({ srcType: chat.type, srcChatid: chat.chatid, srcTitle: chat.data.title, mode, messages: kept })
    core.navito('dialog/share', { mode })
    return true
  }

  async function doMultiDelete() {
    if (isBusy())
      return
    const all = [...multiSelect.selectedIds]
    if (!all.length) {
      core.toast('请先选择要删除的消息')
      return
    }
    // Only these can be recalled for everyone. With five selected and two recallable, the menu
    // offers recalling 2 or deleting all 5; with none recallable, deleting is the only choice.
    const recallable = collectSelectedMessages().filter(message => recallModeOf(message, chat)).map(storedId)
    const choices = [
      ...recallable.length ? [{ name: `为所有人撤回 (${recallable.length} 条)`, ids: recallable, word: '撤回' }] : [],
      { name: `从当前会话删除 (${all.length} 条)`, ids: all, word: '删除' },
    ]
    // A cancelled menu gives the index -1, which finds no entry, so nothing happens.
    const choice = choices[await showActionSheet(choices.map(({ name }) => name), { danger: true }) ?? -1]
    if (choice)
      await runMultiCancel(choice.ids, choice.word)
  }

  async function runMultiCancel(ids: number[], word: string) {
    // Determined before the requests, because the time limit for recalls may pass meanwhile.
    const modes = new Map(ids.map((id) => {
      const message = findMessage(id)
      return [id, message && recallModeOf(message, chat)]
    }))
    multiSelect.deleting = true
    try {
      const { ok, fail } = await withProgressMask(`${word}中 0/${ids.length}`, tell =>
        multiCancelChat(ids, { onProgress: (done, total) => tell(`${word}中 ${done}/${total}`) }))
      // The mode tells a recall from a deletion. It is undefined for messages that have none or
      // are no longer loaded.
      ok.forEach(({ mid }) => announceCancelled(chat, mid, modes.get(mid)))
      const failed = fail.map(({ mid }) => mid)
      if (failed.length) {
        // A failed request doesn't prove that the server did nothing, so these rows are marked as
        // having an unknown outcome instead of being left as they were.
        changeRows(rows => rows.map(row => failed.includes(storedId(row)) ? withUnknownRecall(row, modes.get(storedId(row))) : row))
        announceUnknownOutcome()
      }
      // If 2 of 5 fail, those 2 stay selected for another attempt. `active` is set directly,
      // because `exitMultiSelect` does nothing while `deleting` is true.
      multiSelect.selectedIds = failed
      multiSelect.active = fail.length > 0
      if (!fail.length)
        core.toast(`已${word} ${ok.length} 条`)
      else if (ok.length)
        core.toast(`成功 ${ok.length} 条，失败 ${fail.length} 条`)
      else
        core.toast('操作失败，请重试', undefined, 'error')
    }
    finally {
      // Also runs when the request throws. The selection is then unchanged, and the actions can be
      // used again.
      multiSelect.deleting = false
    }
  }

  watchEffect(() => { chat.selecting = multiSelect.active })
  // Returning from the page with the targets releases the lock that `doMultiForward` left on.
  onShow(() => { multiSelect.forwarding = false })
  // Returns true only if this press ended the selection. During a deletion the selection stays,
  // and the result is false.
  onBackPress(() => {
    const leaves = multiSelect.active && !multiSelect.deleting
    if (leaves)
      exitMultiSelect()
    return leaves
  })
  // The store outlives this page, so the chosen messages are removed from it here.
  onUnload(() => forward.reset())

  return { multiSelect, canMultiForward, isMessageSelected, toggleSelectMessage, doEnterMultiSelect, exitMultiSelect, doMultiForward, doMultiDelete }
}
