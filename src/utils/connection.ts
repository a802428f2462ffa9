import { ref } from 'vue'
import { core } from '@/core'
import { on } from '@/platform/events'

/** A connection that comes back sooner isn't worth a word. */
const patience = 3000

/** The socket stays away. */
export const socketLost = ref(false)
let timer: ReturnType<typeof setTimeout> | undefined

on('QamSocketDisconnect', () => {
  timer ??= setTimeout(() => socketLost.value = true, patience)
})
on('QamSocketConnect', () => {
  clearTimeout(timer)
  timer = undefined
  socketLost.value = false
})

/** Whether nothing new can arrive. Visitors have no socket to lose. */
export const isOffline = () => !core.networkState || (socketLost.value && core.userinfo.uid > 0)
