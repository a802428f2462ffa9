import { state } from '@/core/state'
import { on } from '@/platform/events'
import { openSocket, type Socket } from '@/platform/socket'
import { client, logs } from './client'
import { Logout, Send } from './sending'

const INTERVAL = 15000
/** ms without a frame after which a member who looks at the app might miss something */
const SILENCE = 5000
/** ms; a server that was just heard isn't asked */
const FRESH = 2000
/** ms for which a heartbeat may wait on a slow line behind files and pictures */
const LONGEST_SILENCE = 40_000
/** ms for an answer, on slow lines so many times what the last one took */
const PATIENCE = 2500
const SLOWNESS = 4
/** answers in a row after which the server counts as quick again */
const PROOF = 6
/** answers in a row that a server which takes its time doesn't give: a silence after them means that the line is dead */
const SIGN = 2
/** ms in which a line that works opens a connection, which takes several round trips */
const QUICK = 2000
/** ms between two such connections, each of which costs a slow line some kilobytes */
const PAUSE = 4000

let timer: ReturnType<typeof setInterval> | undefined
let silence: ReturnType<typeof setTimeout> | undefined
let deadline: ReturnType<typeof setTimeout> | undefined
let probe: Socket | undefined
let heardAt = 0
let askedAt: number | undefined
let answerTime = 0
/** Connections that a check may have closed by mistake. Some servers just take their time, so each doubles the patience. */
let closed = 0
/** checks in a row that were answered soon */
let prompt = 0

/** Sends a heartbeat every 15 s. Closes the connection when the previous one wasn't answered. */
export function heartbeatGuard(userSign: string) {
  heartbeatRelease()
  timer = setInterval(() => sendHeartbeat(userSign), INTERVAL)
  silence = setTimeout(checkSocket, SILENCE)
}

export function heartbeatRelease() {
  clearInterval(timer)
  clearTimeout(silence)
  stopAsking()
  return true
}

function stopAsking() {
  askedAt = undefined
  clearTimeout(deadline)
  probe?.release()
  probe?.close()
  probe = undefined
}

function beat(userSign: string) {
  Send({ Method: 'Message/Heartbeat', Type: 0, Message: '', fromId: userSign, data: {} })
}

function sendHeartbeat(userSign: string) {
  if (!client.Heartbeat) {
    // While the member looks at the app, its checks notice a dead connection sooner, and don't mistake a slow one.
    const isChecked = client.Connected && state.appshowing && Date.now() - heardAt < LONGEST_SILENCE
    if (!isChecked)
      giveUp()
    return
  }
  client.Heartbeat = false
  beat(userSign)
}

function giveUp() {
  logs('已经失去心跳急需抢救')
  heartbeatRelease()
  client.isLineDead = true
  Logout(client.SocketType, 3019, 'Disconnect')
}

/** To be called for every frame of the server. `isAnswer`: it answers a heartbeat */
export function heard(isAnswer = false) {
  heardAt = Date.now()
  if (isAnswer && askedAt) {
    answerTime = heardAt - askedAt
    prompt = answerTime < PATIENCE ? prompt + 1 : 0
    if (prompt >= PROOF)
      closed = 0
  }
  stopAsking()
  clearTimeout(silence)
  silence = setTimeout(checkSocket, SILENCE)
}

/** `took`: ms that the server has taken for the handshake */
export function heardFirst(took: number) {
  answerTime = Math.max(answerTime, took)
  heard()
}

/** Asks for a sign of life, without which a dead connection is closed. In the background the heartbeats have to do. */
export function checkSocket() {
  if (askedAt || !client.Connected || client.SocketType !== 'local' || !state.appshowing || Date.now() - heardAt < FRESH)
    return
  askedAt = Date.now()
  beat(client.UserSign)
  deadline = setTimeout(closeIfDead, Math.max(PATIENCE * 2 ** closed, SLOWNESS * answerTime))
}

/** Closes the silent connection as soon as a new one opens at once. On a slow line, a new one would be no better. */
function closeIfDead() {
  probe = openSocket(client.options.server ?? '', {
    onOpen() {
      if (prompt < SIGN)
        closed++
      prompt = 0
      giveUp()
    },
  }, QUICK)
  deadline = setTimeout(closeIfDead, PAUSE)
}

on('AnswerLate', checkSocket)
