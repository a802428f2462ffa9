/*
 * Collects what a signed-in member's main screen shows at once: tabs, counters, feature switches,
 * profile, settings and the text for sharing. Everything is read from the database for the uid of
 * the session, and nothing is written. The counters come from the modules that own the
 * conversations, relations and groups, so their rules for what counts are kept there.
 */
import type { MainReply } from '../../src/pages/index/index/home/home.dto'
import { STORED_ORIGIN, staticUrl } from '../base/addresses'
import { countUnread } from '../chat/conversationList'
import { countWaitingApplications } from '../data/groups'
import { memberSettingsOf } from '../data/members'
import { isProvider } from '../data/providers'
import { countNewFriends } from '../data/relations'
import { siteOf } from '../data/site'
import { memberGroupOf, isVip } from '../members/memberGroups'
import { pendingStep } from '../members/registration'
import type { Routes } from '../routing'
import { signedIn } from '../routing'
import { tabsOf } from '../site/tabs'

export const routes: Routes = {
  appmain(call): MainReply {
    const { data } = call
    const member = signedIn(call)
    const { uid, nickname, avatar, userid, groupid, wechat_qrcode } = member
    const { releasedate, contactsVirtualList } = siteOf(data)
    // The share address carries the member's uid as fromuid, so member 7 shares an address ending
    // in "?fromuid=7". The value of upgradevip is 2 for a VIP and 1 for everyone else, not a
    // boolean.
    return {
      title: 'Orvane',
      redirect: pendingStep(member),
      mainnavs: tabsOf(data),
      noreads: countUnread(data, uid),
      newfriends: countNewFriends(data, uid),
      groupapplys: countWaitingApplications(data, uid),
      navkey: 'dialogs',
      switchs: { search: 1, scan: true, albumpost: true, group: true, mergeContact: false, contactsVirtualList, credit: true, signin: true, advert: true, wechatQrUpload: true, botSub: true },
      userid: 'Orvane号',
      upgradevip: isVip(member) ? 2 : 1,
      userinfo: { uid, nickname, avatar, userid, groupid, grouptitle: memberGroupOf(member).title, wechat_qrcode, is_s: isProvider(data, uid) },
      userset: memberSettingsOf(data, uid),
      shareinfo: { title: 'Orvane', url: `${STORED_ORIGIN}/?fromuid=${uid}`, cover: staticUrl('logo.svg'), desc: '和朋友聊天，看看身边的人' },
      chatlistNotice: null,
      releasedate,
    }
  },
}
