/*
 * Answers one route with the menus of the app. The plus menu and the chat tools are module
 * constants, the same for each request, while the discoveries are worked out for the caller and
 * the release date is read from the site data at every call.
 */
import type { NavRow } from '../../src/core/configuration.dto'
import type { ToolRow } from '../../src/page-dialog/index/screen/chatScreen.dto'
import { staticUrl } from '../base/addresses'
import { siteOf } from '../data/site'
import type { Routes } from '../routing'
import { discoveriesFor } from '../site/discoveries'

/** The menu of the plus button on the home page. */
const menu: NavRow[] = [
  { key: 'group', name: '发起群聊', icon: 'i-ri-chat-new-line', url: 'group/create' },
  { key: 'friend', name: '添加朋友', icon: 'i-ri-user-add-line', url: 'friend/news' },
  { key: 'scan', name: '扫一扫', icon: 'i-ri-qr-scan-2-line', url: 'index/scan' },
  { key: 'payment', name: '收付款', icon: 'i-ri-qr-code-line', url: 'credit/payment' },
  { key: 'setting', name: '设置', icon: 'cuIcon-settings', url: 'member/setting' },
  { key: 'site', name: '站点活动', icon: 'i-ri-megaphone-line', url: staticUrl('site.html') },
]

/** The tools below the editor of a chat. */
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
  // No sign-in is asked for: member goes to discoveriesFor as it comes, so that function has to
  // cope with whoever calls. The menu and the tools are shared between requests, so nobody may
  // change them in place.
  navigation: ({ data, member }) => ({ more: discoveriesFor(member), popup: menu, dialog: tools, releasedate: siteOf(data).releasedate }),
}
