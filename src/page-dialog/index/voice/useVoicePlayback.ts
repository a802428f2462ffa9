/*
 * Plays the voice messages of a conversation and keeps their shown state, the shared
 * `qamsocket.Playing` flag and the played marks in step. A tap pauses or resumes the current
 * message, or starts another: the former playback is finished, an address is resolved, if need be
 * from a refreshed message, and the player's events drive the rest. The shared state is `current`;
 * asynchronous steps compare their own playback with it and do nothing once it has been replaced.
 * Ending, failing, leaving the page and starting anew all go through `finish`.
 */
import { core } from '@/core'
import { markPlayed } from '@/core/conversationCache'
import type { ServerReply } from '@/core/reply.dto'
import { onHide, onUnload } from '@/platform/pages'
import { hideToast, showToast } from '@/platform/ui'
import { type Voice, playVoice } from '@/platform/voicePlayer'
import { qamsocket } from '@/qamsocket'
import { type ChatMessage, kinds, voiceStates } from '@/shared/chat'
import { toInteger } from '@/shared/values'
import { messageOf } from '@/utils/chat/messageOf'
import { rowKey, sameId } from '../conversation/rows'
import type { Messages } from '../conversation/useMessages'
import { isDurableId, resolveVoicePlaybackSource } from './voiceSource'

type VoiceState = (typeof voiceStates)[keyof typeof voiceStates]

/** The playback of one voice message. Events are ignored when the playback isn't `current` any more. */
interface Playback {
  /** the row's key, which stays the same when a sent message gets the server's id */
  key: string | number
  /** the state to restore when the playback never starts */
  previousState: VoiceState
  /** the next unread voice message is played afterwards, because an unread one was tapped */
  playsNext: boolean
  /**
   * Stays true after the first start, also while paused; it decides whether finishing means
   * "played" or a return to the previous state.
   */
  started: boolean
  paused: boolean
  player?: Voice
  /** ends the waiting for the start, when the playback has started or failed */
  stopWaiting: () => void
}

/* Both in milliseconds. */
const START_TIMEOUT = 12_000
/**
 * A playback that starts or ends within this time shows no hint at all.
 */
const LOADING_HINT_DELAY = 400

/**
 * A missing or zero value counts as unread.
 */
const stateOf = (message: ChatMessage) => (toInteger(message.special?.value) || voiceStates.unread) as VoiceState

const isUnreadVoice = (message: ChatMessage, uid: number) =>
  message.highmode === kinds.voice && message.uid !== uid && stateOf(message) === voiceStates.unread

/** Plays the voice messages of a conversation, one at a time. */
export function useVoicePlayback({ chat, isOwners, findRow, DialogCache }: Messages) {
  // Set from the tap on, so also while the address is still being resolved; undefined when nothing
  // is loading, playing or paused.
  let current: Playback | undefined
  const reportedIds = new Set<ChatMessage['id']>()

  // The row is looked up anew on each use, so a row that has left the list is simply skipped.
  const rowOf = ({ key }: Playback) => findRow(message => rowKey(message) === key)

  function setState(playback: Playback, state: VoiceState) {
    const message = rowOf(playback)
    if (message)
      message.special = { ...message.special ?? { type: 'normal' }, value: state }
  }

  /** Ends the current playback and marks the message as played if it has started. */
  function finish() {
    const playback = current
    if (!playback)
      return
    // Cleared before the player is stopped: `onStop` then finds that the playback isn't current
    // and can't enter `finish` a second time.
    current = undefined
    playback.stopWaiting()
    qamsocket.Playing = false
    playback.player?.stop()
    // A playback that was interrupted after its start counts as played, too.
    setState(playback, playback.started ? voiceStates.played : playback.previousState)
    if (playback.started && playback.previousState === voiceStates.unread && isOwners())
      markPlayed(chat.type, chat.chatid, Number(playback.key))
    DialogCache()
  }

  function fail(playback: Playback, reason: unknown) {
    if (current !== playback)
      return
    finish()
    core.toast('播放失败，请重试')
    console.warn('播放过程出现异常：', reason)
  }

  /** Shows a hint when the start is slow, and fails after a timeout. Returns a function that stops both. */
  function waitForStart() {
    let isHinting = false
    const hint = setTimeout(() => {
      isHinting = true
      showToast({ text: '读取中...', icon: 'loading', duration: START_TIMEOUT })
    }, LOADING_HINT_DELAY)
    // Reading `current` this late is fine, because `finish` clears the timer along with the
    // playback it belongs to.
    const limit = setTimeout(() => current && fail(current, 'voice startup timeout'), START_TIMEOUT)
    return () => {
      clearTimeout(hint)
      clearTimeout(limit)
      if (isHinting)
        hideToast()
      // The function runs at the start and again in `finish`; without the reset, the second run
      // could hide a toast that somebody else has shown since.
      isHinting = false
    }
  }

  function startVoice(message: ChatMessage, playsNext: boolean) {
    finish()
    const state = stateOf(message)
    // A row left as playing or paused is treated as played, so a failed start can't bring back a
    // state that no player stands behind.
    const previousState = state === voiceStates.unread ? state : voiceStates.played
    const playback: Playback = { key: rowKey(message), previousState, playsNext, started: false, paused: false, stopWaiting: waitForStart() }
    current = playback
    addressOf(message).then(
      address => current === playback && play(playback, address),
      error => fail(playback, error),
    )
  }

  async function addressOf(message: ChatMessage): Promise<string> {
    const source = resolveVoicePlaybackSource(message)
    // The message is refreshed once at most. If the new one has just a relative path again, the
    // playback fails instead of asking in a loop.
    const fresh = source.kind === 'refresh' ? resolveVoicePlaybackSource(await refresh(message)) : source
    if (fresh.kind !== 'inner')
      throw new Error(fresh.kind === 'error' ? fresh.reason : 'voice source remains unavailable')
    return fresh.address
  }

  async function refresh({ id: mid }: ChatMessage): Promise<ChatMessage> {
    const { chatid: cid, type: dialogtype } = chat
    const reply = await core.post<ServerReply>('dialog/getnewchat', { mid, cid, dialogtype, setread: 0 }, { quiet: true })
    const message = core.isSuccess(reply) && messageOf(reply)
    // A reply about another message is refused, as its voice would be played under the wrong row.
    if (!message || !sameId(message.id, mid))
      throw new Error('voice refresh failed')
    return message
  }

  function play(playback: Playback, address: string) {
    const isCurrent = () => current === playback
    playback.player = playVoice(address, {
      onLength(seconds) {
        const message = isCurrent() && rowOf(playback)
        // The length is kept in whole seconds: 3.6 is stored as 4, while 0.4 rounds to 0 and
        // leaves the known length alone.
        if (message && Math.round(seconds) > 0)
          message.yuyintime = Math.round(seconds)
      },
      onPlay() {
        if (!isCurrent())
          return
        // This event may come again after a pause; stopping the wait repeatedly does no harm.
        playback.stopWaiting()
        Object.assign(playback, { started: true, paused: false })
        qamsocket.Playing = true
        setState(playback, voiceStates.playing)
      },
      onPause() {
        if (!isCurrent())
          return
        playback.paused = true
        qamsocket.Playing = false
        setState(playback, voiceStates.paused)
      },
      onEnd: () => isCurrent() && playNext(playback),
      onStop: () => isCurrent() && finish(),
      onFail: reason => fail(playback, reason),
    })
  }

  function playNext(playback: Playback) {
    // The row is fetched before `finish`, and a row that is gone ends the chain, since there is no
    // position to go on from.
    const message = rowOf(playback)
    finish()
    if (!message)
      return
    // The server is told about messages that were played to their end; a stopped one gets just the
    // mark made in `finish`.
    reportPlayed(message)
    const { messages } = chat.data
    // After an unread message at index 2, a played one at 3 is skipped and an unread one at 4 is
    // started. It is started with `playsNext` again, so the chain goes on until no unread voice of
    // somebody else follows.
    const next = playback.playsNext && messages.slice(messages.indexOf(message) + 1).find(row => isUnreadVoice(row, chat.owner))
    if (next)
      startVoice(next, true)
  }

  function reportPlayed({ id: mid }: ChatMessage) {
    if (!isDurableId(mid) || reportedIds.has(mid))
      return
    // Added before the request, so that replaying the message meanwhile doesn't report it twice. A
    // failed report isn't repeated either.
    reportedIds.add(mid)
    const { chatid: cid, type: dialogtype, postApi } = chat
    core.get(postApi.readMsg, { cid, dialogtype, mid }, { quiet: true }).catch(() => {})
  }

  function pauseActiveVoice() {
    current?.player?.pause()
  }

  /** Pauses or resumes the current voice message, or starts another one. */
  function doAudioPlay({ message }: { message: ChatMessage }) {
    // A second tap while the message is still loading starts it afresh, with a new timeout.
    if (current?.key !== rowKey(message) || !current.started)
      startVoice(message, isUnreadVoice(message, chat.owner))
    else if (current.paused)
      current.player?.resume()
    else
      pauseActiveVoice()
  }

  // Hiding the page ends the playback instead of pausing it, so a later tap begins from a new
  // start.
  onHide(finish)
  onUnload(finish)

  return { doAudioPlay, pauseActiveVoice }
}
