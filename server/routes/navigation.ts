import type { DiscoveryNavItem } from '../../src/components/layout/discovery/discovery.dto'
import type { NavRow } from '../../src/core/configuration.dto'
import type { ToolRow } from '../../src/page-dialog/index/screen/chatScreen.dto'
import type { Member } from '../data/members'
import type { Routes } from '../routing'
import { staticUrl } from '../base/addresses'
import { siteOf } from '../data/site'
import { isReviewer } from '../moments/moments'

/** Behind the plus button of the home page. */
const menu: NavRow[] = [
  { key: 'group', name: '发起群聊', icon: 'i-ri-chat-new-line', url: 'group/create' },
  { key: 'friend', name: '添加朋友', icon: 'i-ri-user-add-line', url: 'friend/news' },
  { key: 'scan', name: '扫一扫', icon: 'i-ri-qr-scan-2-line', url: 'index/scan' },
  { key: 'payment', name: '收付款', icon: 'i-ri-qr-code-line', url: 'credit/payment' },
  { key: 'setting', name: '设置', icon: 'cuIcon-settings', url: 'member/setting' },
  { key: 'site', name: '站点活动', icon: 'i-ri-megaphone-line', url: staticUrl('site.html') },
]

/** What there is to discover. */
const discoveries: DiscoveryNavItem[] = [
  { name: '朋友圈', url: 'album/index?friend=1', icon: 'cuIcon-discover text-limegreen' },
  { name: '动态广场', url: 'album/index', icon: 'cuIcon-pic text-blue' },
  { name: '公域群组', url: 'group/index', icon: 'layui-icon-group text-cyan' },
  { name: '优质人脉', url: 'commission/crowd', icon: 'layui-icon-user text-pink' },
  { name: '搜一搜', url: 'search/index', icon: 'layui-icon-search text-red' },
  { name: '短视频', url: 'player/index', icon: 'cuIcon-video text-red' },
  { name: '附近的人', url: 'ranking/nearby', icon: 'cuIcon-location text-mauve' },
  { name: '生活商城', url: 'mall/index', icon: 'cuIcon-shop text-orange' },
  { name: '离我最近', url: 'ranking/index?id=2', icon: 'cuIcon-footprint text-green' },
  { name: '新人榜', url: 'ranking/index?id=1', icon: 'i-ri-trophy-line text-orange' },
  { name: '人气榜', url: 'ranking/index?id=3', icon: 'i-ri-medal-line text-yellow' },
  { name: '漂流瓶', url: 'driftbottle/index', icon: 'cuIcon-emoji text-blue' },
]

const reviewing: DiscoveryNavItem = { name: '内容审核', url: 'detect/index', icon: 'i-ri-shield-check-line text-green' }

export const discoveriesFor = (member?: Member) => isReviewer(member) ? [...discoveries, reviewing] : discoveries

/** Below the line in which members write. */
const tools: ToolRow[] = [
  { name: '图片', icon: 'cuIcon-pic', url: 'choose/image' },
  { name: '视频', icon: 'cuIcon-video', url: 'choose/video' },
  { name: '位置', icon: 'cuIcon-location', url: 'choose/location' },
  { name: '名片', icon: 'cuIcon-friend', url: 'friend/share' },
  { name: '红包', icon: 'cuIcon-redpacket', url: 'redpacket/post' },
  { name: '收藏', url: 'member/collection', icon: 'i-ri-star-line' },
  { name: '链接', url: 'member/page', icon: 'cuIcon-link' },
  { name: '转账', url: 'credit/transfer', icon: 'i-ri-exchange-cny-line', dialog: 1 },
  { name: '语音通话', icon: 'i-ri-phone-line', url: 'trtc/voice', dialog: 1 },
  { name: '视频通话', icon: 'i-ri-vidicon-line', url: 'trtc/video', dialog: 1 },
]

export const routes: Routes = {
  navigation: ({ data, member }) => ({ more: discoveriesFor(member), popup: menu, dialog: tools, releasedate: siteOf(data).releasedate }),
}
