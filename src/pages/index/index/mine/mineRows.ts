/*
 * Builds the menu of the tab as groups of rows from the page data, the operator state and the
 * assistant's subscription. Some conditions come from `core` at the time of the call, so the
 * result also depends on state outside the arguments. Rows are first listed in display order with
 * their conditions, then filtered, and groups left empty are dropped.
 */
import { core } from '@/core'
import type { BotSubInfo } from '@/store/root'
import type { MainPageData } from '../home/home.dto'
import { type OperatorMineState, operatorRows } from './operatorState'

export interface MineRow {
  text: string
  icon: string
  tag?: string
  /** page that a tap opens */
  url?: string
  /**
   * Used by rows that act in place instead of opening a page. A row may have neither, as the one
   * for a revoked operator.
   */
  tap?: () => unknown
  /** a falsy value hides the row */
  isShown?: unknown
}

function assistantTag({ subscription, fetchedAt }: BotSubInfo): string {
  if (subscription?.status === 1)
    return `剩 ${subscription.expires_in_days ?? 0} 天`
  if (subscription?.status === 2)
    return '已过期'
  // Without a known subscription the tag stays empty until a reply has been fetched, so that "not
  // subscribed" isn't claimed too early.
  return fetchedAt ? '未开通' : ''
}

interface MineState {
  data: MainPageData
  operator: OperatorMineState
  assistant: BotSubInfo
  uploadCode: () => unknown
}

/** The rows of the tab "我的", in groups. */
export function mineRows({ data, operator, assistant, uploadCode }: MineState): MineRow[][] {
  const { switchs, userinfo } = data
  // During an audit the assistant, the operator rows, the sign-in and the adverts are left out,
  // whatever the switches say.
  const isAudited = core.system.auditmode.status
  const groups: MineRow[][] = [
    [
      { text: 'Orvane AI', icon: 'i-ri-robot-2-line', url: 'member/bot', tag: assistantTag(assistant), isShown: !isAudited && switchs.botSub },
      ...isAudited ? [] : operatorRows(operator),
    ],
    [
      { text: '名片智能推荐', icon: 'i-ri-contacts-line', url: 'recommend/index', isShown: core.userinfo.wechat_qrcode },
      { text: '每日签到奖励', icon: 'i-ri-calendar-check-line', url: 'member/signin', isShown: !isAudited && switchs.signin },
      { text: '每日惊喜红包', icon: 'i-ri-red-packet-line', url: 'member/adv', isShown: !isAudited && switchs.advert },
      { text: '服务商管理', icon: 'i-ri-exchange-funds-line', url: 'provider/transactions', tag: '服务商', isShown: userinfo?.is_s },
      { text: '上传微信二维码', icon: 'i-ri-qr-code-line', tap: uploadCode, isShown: switchs.wechatQrUpload },
    ],
    [
      { text: '相册', icon: 'i-ri-image-2-line', url: 'album/index?myself=1' },
      { text: '收藏', icon: 'i-ri-star-line', url: 'member/collection' },
      { text: '下载', icon: 'i-ri-download-2-line', url: 'player/storage' },
    ],
    [
      { text: '设置', icon: 'i-ri-settings-3-line', url: 'member/setting' },
      { text: '检测更新', icon: 'i-ri-refresh-line', tag: '发现新版本', tap: core.checkUpgrade, isShown: core.system.client.upgrade },
    ],
  ]
  // A row without the key `isShown` is permanent, whereas one whose `isShown` is undefined is
  // hidden. Testing the value alone would remove 相册 or 设置.
  return groups.map(rows => rows.filter(row => !('isShown' in row) || row.isShown)).filter(rows => rows.length)
}
