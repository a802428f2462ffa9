import { defineStore } from 'pinia'
import type { ChatMessage, DialogType } from '@/shared/chat'
import { cutComment, FORWARD_MAX_BATCH, type ForwardMode } from '@/shared/chat/forwardRules'
import { positiveInteger } from '@/shared/positiveInteger'
import '.'

/** A conversation to which messages are forwarded. */
export interface ForwardTarget {
  /** the friend's uid, or the group's id */
  cid: number
  type: DialogType
  name: string
  avatar: string
}

interface ForwardSource {
  messages: Pick<ChatMessage, 'id'>[]
  srcType: DialogType
  srcChatid: number
  srcTitle: string
  mode: ForwardMode
}

const idle = () => ({
  srcType: '' as DialogType | '',
  srcChatid: 0,
  srcTitle: '',
  /** oldest first */
  selectedMids: [] as number[],
  /** empty while nothing is being forwarded */
  mode: '' as ForwardMode | '',
  comment: '',
  /** in the order in which they were chosen */
  targets: [] as ForwardTarget[],
  status: 'idle' as 'idle' | 'sending' | 'success' | 'failed',
  /** number of targets */
  progress: { done: 0, total: 0 },
})

const isSame = (one: Pick<ForwardTarget, 'type' | 'cid'>, other: Pick<ForwardTarget, 'type' | 'cid'>) => one.type === other.type && one.cid === other.cid

/** The messages to forward and their targets, passed from the chat page to the page that chooses conversations. */
export const useMultiForwardStore = defineStore('multiForward', {
  state: idle,
  getters: {
    isActive: ({ mode, selectedMids }) => mode !== '' && selectedMids.length > 0,
    canSend: ({ selectedMids, targets, status }) => selectedMids.length > 0 && targets.length > 0 && status !== 'sending',
  },
  actions: {
    reset() {
      this.$patch(idle())
    },
    enterForward({ messages, ...source }: ForwardSource) {
      const ids = new Set(messages.map(({ id }) => positiveInteger(id)).filter(Boolean))
      this.$patch({ ...idle(), ...source, selectedMids: [...ids].sort((one, other) => one - other).slice(0, FORWARD_MAX_BATCH) })
    },
    isTarget(place: Pick<ForwardTarget, 'type' | 'cid'>) {
      return this.targets.some(target => isSame(target, place))
    },
    toggleTarget(target: ForwardTarget) {
      this.targets = this.isTarget(target) ? this.targets.filter(other => !isSame(other, target)) : [...this.targets, target]
    },
    setComment(comment: string) {
      this.comment = cutComment(comment)
    },
  },
})
