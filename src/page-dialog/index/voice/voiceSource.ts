import type { ChatMessage } from '@/shared/chat'
import { kinds } from '@/shared/chat'

/** "refresh": the message has only a relative path, so its address has to be requested from the server. */
type VoiceSource = { kind: 'inner', address: string } | { kind: 'refresh' } | { kind: 'error', reason: string }

const playable = /^(?:https?:\/\/|(?:blob|file|wxfile|content):|data:audio\/|_(?:doc|downloads|www)\/|\/(?:static|storage|sdcard|data)\/)/i
const otherScheme = /^(?:[a-z][a-z\d+.-]*:|\/\/)/i
const unclean = /[\\\s\u0000-\u001F<>"'`(){};]/

/** A relative path such as "folder/name.mp3", without "..", which could lead to other files. */
function isCleanPath(path: string): boolean {
  const parts = path.split(/[?#]/, 1)[0]!.split('/')
  return path.indexOf('/') > 0 && !path.endsWith('/') && !unclean.test(path) && parts.every(part => part && part !== '..')
}

/** Whether the id was given by the server. */
export const isDurableId = (id: ChatMessage['id']) => /^[1-9]\d*$/.test(String(id).trim())

/** The source to play a voice message from. */
export function resolveVoicePlaybackSource({ id, highmode, message }: Pick<ChatMessage, 'id' | 'highmode' | 'message'>): VoiceSource {
  const address = message.trim()
  if (highmode !== kinds.voice)
    return { kind: 'error', reason: 'invalid_voice' }
  if (!address)
    return { kind: 'error', reason: 'empty_source' }
  if (playable.test(address))
    return { kind: 'inner', address }
  if (otherScheme.test(address))
    return { kind: 'error', reason: 'unsupported_scheme' }
  if (!isCleanPath(address))
    return { kind: 'error', reason: 'invalid_relative_source' }
  return isDurableId(id) ? { kind: 'refresh' } : { kind: 'error', reason: 'relative_source_without_id' }
}
