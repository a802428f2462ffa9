import { ref } from 'vue'
import { core } from '@/core'
import { on } from '@/platform/events'

/** ms; a shorter interruption isn't shown */
const GRACE_PERIOD = 3000

/** Whether the socket has been disconnected for longer than that. */
export const socketLost = ref(false)
let timer: ReturnType<typeof setTimeout> | undefined

on('QamSocketDisconnect', () => {
  timer ??= setTimeout(() => socketLost.value = true, GRACE_PERIOD)
})
on('QamSocketConnect', () => {
  clearTimeout(timer)
  timer = undefined
  socketLost.value = false
})

/** Whether no new messages can arrive. Visitors have no socket. */
export const isOffline = () => !core.networkState || (socketLost.value && core.userinfo.uid > 0)
