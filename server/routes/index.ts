import type { Handler, Routes } from '../routing'
import { routeName } from '../routing'
import { advertiserRoutes } from './advertiser'
import { advsRoutes } from './advs'
import { albumRoutes } from './album'
import { albumCategoriesRoutes } from './album/categories'
import { albumHomepageRoutes } from './album/homepage'
import { albumPostRoutes } from './album/post'
import { appconfigRoutes } from './appconfig'
import { appmainRoutes } from './appmain'
import { appmaindialogsRoutes } from './appmaindialogs'
import { attachRoutes } from './attach'
import { authRoutes } from './auth'
import { authLoginRoutes } from './auth/login'
import { authQuickloginRoutes } from './auth/quicklogin'
import { authRegisterRoutes } from './auth/register'
import { authenticationRoutes } from './authentication'
import { bindRoutes } from './bind'
import { checkclientRoutes } from './checkclient'
import { commentRoutes } from './comment'
import { contactRoutes } from './contact'
import { creditDefrayRoutes } from './credit/defray'
import { creditOrderRoutes } from './credit/orders'
import { creditPayRoutes } from './credit/pay'
import { creditPaymentRoutes } from './credit/payment'
import { creditPayPassportRoutes } from './credit/payPassport'
import { creditProxyRoutes } from './credit/proxy'
import { creditRechargeRoutes } from './credit/recharge'
import { settlementRoutes } from './credit/settlement'
import { commissionRoutes } from './commission'
import { creditTransferRoutes } from './credit/transfer'
import { creditWalletRoutes } from './credit/wallet'
import { creditWithdrawalRoutes } from './credit/withdrawals'
import { cutenumberRoutes } from './cutenumber'
import { dialogRoutes } from './dialog'
import { forwardRoutes } from './dialog/forward'
import { massSendingRoutes } from './dialog/massSending'
import { oneMessageRoutes } from './dialog/oneMessage'
import { faceRoutes } from './face'
import { followRoutes } from './follow'
import { friendRoutes } from './friend'
import { friendRecommendRoutes } from './friend/recommend'
import { friendlabelRoutes } from './friendlabel'
import { groupRoutes } from './group'
import { groupDirectoryRoutes } from './group/directory'
import { groupExposureRoutes } from './group/exposure'
import { groupInviteRoutes } from './group/invite'
import { groupJoinRoutes } from './group/join'
import { groupMembersRoutes } from './group/members'
import { groupSettingsRoutes } from './group/settings'
import { groupmaterialRoutes } from './groupmaterial'
import { jpushRoutes } from './jpush'
import { mallDiyRoutes } from './mall/diy'
import { mallMerchantRoutes } from './mall/merchant'
import { memberRoutes } from './member'
import { memberAccountRoutes } from './member/account'
import { memberCardRoutes } from './member/card'
import { memberCollectionRoutes } from './member/collection'
import { memberCooperationRoutes } from './member/cooperation'
import { memberGroupRoutes } from './member/group'
import { memberPageRoutes } from './member/page'
import { memberPasswordRoutes } from './member/password'
import { memberPositionRoutes } from './member/position'
import { memberRelationRoutes } from './member/relations'
import { memberScancodeRoutes } from './member/scancode'
import { memberSettingRoutes } from './member/setting'
import { memberTeenagerRoutes } from './member/teenager'
import { memberVipRoutes } from './member/vip'
import { momentRoutes } from './moment'
import { mvideoRoutes } from './mvideo'
import { mvideoMineRoutes } from './mvideo/mine'
import { mvideoPostRoutes } from './mvideo/post'
import { navigationRoutes } from './navigation'
import { operatorRoutes } from './operator'
import { playerRoutes } from './player'
import { pluginRoutes } from './plugin'
import { rankingRoutes } from './ranking'
import { nearbyRoutes } from './ranking/nearby'
import { redpacketRoutes } from './redpacket'
import { luckyBagRoutes } from './redpacket/luckyBags'
import { recommendRoutes } from './recommend'
import { reportRoutes } from './report'
import { robotRoutes } from './robot'
import { searchRoutes } from './search'
import { sessionpingRoutes } from './sessionping'
import { signinRoutes } from './signin'
import { trtcRoutes } from './trtc'

/** A name that is given twice would hide one of its handlers. */
export function collect(families: Routes[]): Map<string, Handler> {
  const routes = new Map<string, Handler>()
  for (const [name, handler] of families.flatMap(family => Object.entries(family))) {
    if (routes.has(routeName(name)))
      throw new Error(`Two handlers are named "${name}"`)
    routes.set(routeName(name), handler)
  }
  return routes
}

export const routes = collect([
  advertiserRoutes,
  advsRoutes,
  albumRoutes,
  albumCategoriesRoutes,
  albumHomepageRoutes,
  albumPostRoutes,
  appconfigRoutes,
  appmainRoutes,
  appmaindialogsRoutes,
  attachRoutes,
  authRoutes,
  authLoginRoutes,
  authQuickloginRoutes,
  authRegisterRoutes,
  authenticationRoutes,
  bindRoutes,
  checkclientRoutes,
  commentRoutes,
  contactRoutes,
  creditDefrayRoutes,
  creditOrderRoutes,
  creditPayRoutes,
  creditPaymentRoutes,
  creditPayPassportRoutes,
  creditProxyRoutes,
  creditRechargeRoutes,
  settlementRoutes,
  commissionRoutes,
  creditTransferRoutes,
  creditWalletRoutes,
  creditWithdrawalRoutes,
  cutenumberRoutes,
  dialogRoutes,
  forwardRoutes,
  massSendingRoutes,
  oneMessageRoutes,
  faceRoutes,
  followRoutes,
  friendRoutes,
  friendRecommendRoutes,
  friendlabelRoutes,
  groupRoutes,
  groupDirectoryRoutes,
  groupExposureRoutes,
  groupInviteRoutes,
  groupJoinRoutes,
  groupMembersRoutes,
  groupSettingsRoutes,
  groupmaterialRoutes,
  jpushRoutes,
  mallDiyRoutes,
  mallMerchantRoutes,
  memberRoutes,
  memberAccountRoutes,
  memberCardRoutes,
  memberCollectionRoutes,
  memberCooperationRoutes,
  memberGroupRoutes,
  memberPageRoutes,
  memberPasswordRoutes,
  memberPositionRoutes,
  memberRelationRoutes,
  memberScancodeRoutes,
  memberSettingRoutes,
  memberTeenagerRoutes,
  memberVipRoutes,
  momentRoutes,
  mvideoRoutes,
  mvideoMineRoutes,
  mvideoPostRoutes,
  navigationRoutes,
  nearbyRoutes,
  operatorRoutes,
  playerRoutes,
  pluginRoutes,
  rankingRoutes,
  redpacketRoutes,
  luckyBagRoutes,
  recommendRoutes,
  reportRoutes,
  robotRoutes,
  searchRoutes,
  sessionpingRoutes,
  signinRoutes,
  trtcRoutes,
])
