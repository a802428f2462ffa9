import { type Component, h } from 'vue'
import AdSlot from '@/components/adverts/AdSlot.vue'
import Offline from '@/components/overlays/offline.vue'
import { isOffline } from '@/utils/connection'
import FloatIcon from '../group/FloatIcon.vue'
import GroupNotice from '../group/GroupNotice.vue'
import MemberActions from '../group/MemberActions.vue'
import MentionPicker from '../group/MentionPicker.vue'
import ShortcutStrip from '../menus/ShortcutStrip.vue'
import NoticeFoot from '../notices/NoticeFoot.vue'
import PullToRefresh from '../notices/PullToRefresh.vue'
import PeerBanner from '../peer/PeerBanner.vue'
import RedpacketCover from '../redpacket/RedpacketCover.vue'
import SelectionBar from '../selection/SelectionBar.vue'
import SelectionHead from '../selection/SelectionHead.vue'
import CustomMenus from './CustomMenus.vue'
import MessageMenu from './MessageMenu.vue'
import QuoteBar from './QuoteBar.vue'

/**
 * The components of the conversation's features, by their place on the page. They have no props, use
 * `useOpenConversation` and render nothing while they aren't needed.
 */
export const places: Record<'head' | 'strips' | 'foot' | 'overlays', Component[]> = {
  /** between the title bar and the messages */
  head: [() => h(Offline, { disconnect: isOffline() }), PeerBanner, SelectionHead, PullToRefresh],
  /** right above the editor */
  strips: [ShortcutStrip, QuoteBar, CustomMenus],
  /** below the messages, also when the composer is hidden */
  foot: [NoticeFoot, SelectionBar],
  overlays: [FloatIcon, GroupNotice, MemberActions, MentionPicker, MessageMenu, RedpacketCover, () => h(AdSlot, { place: 'dialog', isPopup: true })],
}
