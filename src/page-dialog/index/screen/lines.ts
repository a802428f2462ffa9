/*
 * Chooses the component for messages that aren't shown as bubbles, by testing a list of conditions
 * from top to bottom. The order matters: the entry for `SystemLine` also fits revoked messages and
 * grab lines, so their own entries have to come before it. A wallet notice without a card is
 * hidden only if it has a `uid`, as `SystemLine` takes it otherwise.
 */
import type { Component, FunctionalComponent } from 'vue'
import SystemLine from '@/components/chat/msglist/SystemLine.vue'
import { type ChatMessage, kinds } from '@/shared/chat'
import { isGrabLine } from '@/utils/chat/redpacketPreview'
import JoinLine from '../group/JoinLine.vue'
import { isGroupJoinNotice } from '../group/joinTip'
import { walletPayCard } from '../notices/walletCard'
import WalletCard from '../notices/WalletCard.vue'
import GrabLine from '../redpacket/GrabLine.vue'
import RecalledLine from './RecalledLine.vue'

interface Line {
  fits: (message: ChatMessage) => boolean
  /** gets the message as its only prop */
  component: Component
}

const nothing: FunctionalComponent<{ message: ChatMessage }> = () => null
nothing.props = ['message']

/** Messages that are shown as lines or cards instead of bubbles. The first matching entry is used. */
const lines: Line[] = [
  { fits: message => !!walletPayCard(message), component: WalletCard },
  { fits: ({ highmode, special }) => highmode === kinds.system && special?.type === 'revoked', component: RecalledLine },
  { fits: ({ uid, highmode, message }) => (!uid || highmode === kinds.system) && isGrabLine(message), component: GrabLine },
  { fits: isGroupJoinNotice, component: JoinLine },
  { fits: ({ uid, highmode }) => highmode !== kinds.taskNotice && (!uid || highmode === kinds.system), component: SystemLine },
  { fits: ({ highmode }) => highmode === kinds.walletNotice, component: nothing },
]

/**
 * Undefined means that no entry fits and the message is an ordinary bubble.
 */
export const lineOf = (message: ChatMessage): Component | undefined => lines.find(({ fits }) => fits(message))?.component
