import { core } from '@/core'
import { type ChatMessage, kinds, voiceStates } from '@/shared/chat'
import type { ServerReply } from '@/core/reply.dto'
import { onHide, onUnload } from '@/platform/pages'
import { hideToast, showToast } from '@/platform/ui'
import { type Voice, playVoice } from '@/platform/voicePlayer'
import { qamsocket } from '@/qamsocket'
import { messageOf } from '@/utils/chat/messageOf'
import { rowKey, sameId } from '../conversation/rows'
import type { Messages } from '../conversation/useMessages'
import { isDurableId, resolveVoicePlaybackSource } from './voiceSource'

type VoiceState = (typeof voiceStates)[keyof typeof voiceStates]

/** One voice from the tap to its end. Whatever comes later for it is dropped: `current` is another one then. */
interface Playback {
  /** the row's key, which stays when a message that is being sent gets its id */
  key: string | number
  /** what to go back to when it never sounds */
  before: VoiceState
  /** an unread voice was tapped: the unread ones after it follow */
  goesOn: boolean
  started: boolean
  paused: boolean
  player?: Voice
  /** it sounds, or never will */
  settled: () => void
}

const startTime = 12_000
const hintAfter = 400

const stateOf = (message: ChatMessage) => (Number(message.special?.value) || voiceStates.unread) as VoiceState

const isUnreadVoice = (message: ChatMessage, uid: number) =>
  message.highmode === kinds.voice && message.uid !== uid && stateOf(message) === voiceStates.unread

/** Plays the voices of a conversation, one at a time. */
export function useVoicePlayback({ chat, DialogCache }: Messages) {
  let current: Playback | undefined
  const told = new Set<ChatMessage['id']>()

  const rowOf = ({ key }: Playback) => chat.data.messages.find(message => rowKey(message) === key)

  function show(playback: Playback, state: VoiceState) {
    const message = rowOf(playback)
    if (message)
      message.special = { ...message.special ?? { type: 'normal' }, value: state }
  }

  /** Ends the present playback; its row says what the member has heard. */
  function finish() {
    const playback = current
    if (!playback)
      return
    current = undefined
    playback.settled()
    qamsocket.Playing = false
    playback.player?.stop()
    show(playback, playback.started ? voiceStates.played : playback.before)
    DialogCache()
  }

  function fail(playback: Playback, reason: unknown) {
    if (current !== playback)
      return
    finish()
    core.toast('播放失败，请重试')
    console.warn('播放过程出现异常：', reason)
  }

  /** Tells of a slow start, and gives up on one that takes too long. */
  function waitForStart() {
    let isHinting = false
    const hint = setTimeout(() => {
      isHinting = true
      showToast({ text: '读取中...', icon: 'loading', duration: startTime })
    }, hintAfter)
    const limit = setTimeout(() => current && fail(current, 'voice startup timeout'), startTime)
    return () => {
      clearTimeout(hint)
      clearTimeout(limit)
      if (isHinting)
        hideToast()
      isHinting = false
    }
  }

  function startVoice(message: ChatMessage, goesOn: boolean) {
    finish()
    const state = stateOf(message)
    const before = state === voiceStates.unread ? state : voiceStates.played
    const playback: Playback = { key: rowKey(message), before, goesOn, started: false, paused: false, settled: waitForStart() }
    current = playback
    addressOf(message).then(
      address => current === playback && play(playback, address),
      error => fail(playback, error),
    )
  }

  async function addressOf(message: ChatMessage): Promise<string> {
    const source = resolveVoicePlaybackSource(message)
    const fresh = source.kind === 'refresh' ? resolveVoicePlaybackSource(await refresh(message)) : source
    if (fresh.kind !== 'inner')
      throw new Error(fresh.kind === 'error' ? fresh.reason : 'voice source remains unavailable')
    return fresh.address
  }

  async function refresh({ id: mid }: ChatMessage): Promise<ChatMessage> {
    const { chatid: cid, type: dialogtype } = chat
    const reply = await core.post<ServerReply>('dialog/getnewchat', { mid, cid, dialogtype, setread: 0 }, { quiet: true })
    const message = core.isSuccess(reply) && messageOf(reply)
    if (!message || !sameId(message.id, mid))
      throw new Error('voice refresh failed')
    return message
  }

  function play(playback: Playback, address: string) {
    const isCurrent = () => current === playback
    playback.player = playVoice(address, {
      onLength(seconds) {
        const message = isCurrent() && rowOf(playback)
        if (message && Math.round(seconds) > 0)
          message.yuyintime = Math.round(seconds)
      },
      onPlay() {
        if (!isCurrent())
          return
        playback.settled()
        Object.assign(playback, { started: true, paused: false })
        qamsocket.Playing = true
        show(playback, voiceStates.playing)
      },
      onPause() {
        if (!isCurrent())
          return
        playback.paused = true
        qamsocket.Playing = false
        show(playback, voiceStates.paused)
      },
      onEnd: () => isCurrent() && ended(playback),
      onStop: () => isCurrent() && finish(),
      onFail: reason => fail(playback, reason),
    })
  }

  function ended(playback: Playback) {
    const message = rowOf(playback)
    finish()
    if (!message)
      return
    tellHeard(message)
    const { messages } = chat.data
    const next = playback.goesOn && messages.slice(messages.indexOf(message) + 1).find(row => isUnreadVoice(row, chat.owner))
    if (next)
      startVoice(next, true)
  }

  function tellHeard({ id: mid }: ChatMessage) {
    if (!isDurableId(mid) || told.has(mid))
      return
    told.add(mid)
    const { chatid: cid, type: dialogtype, postApi } = chat
    core.get(postApi.readMsg, { cid, dialogtype, mid }, { quiet: true }).catch(() => {})
  }

  function pauseActiveVoice() {
    current?.player?.pause()
  }

  /** A tap on a voice: pauses or resumes the one that plays, starts any other. */
  function doAudioPlay({ message }: { message: ChatMessage }) {
    if (current?.key !== rowKey(message) || !current.started)
      startVoice(message, isUnreadVoice(message, chat.owner))
    else if (current.paused)
      current.player?.resume()
    else
      pauseActiveVoice()
  }

  onHide(finish)
  onUnload(finish)

  return { doAudioPlay, pauseActiveVoice }
}
