/*
 * Defines the tiles of the assistant page, with their texts, icons and settings, because the
 * server sends no more than codes and states. Usable features and announced ones are kept in two
 * lists, since only the first have a state to load and a switch to save. The page merges both and
 * sorts them by their order numbers, so the position in a list doesn't matter. A tap on an
 * announced tile ends in a message or in an offer to open customer service.
 */
import { core } from '@/core'

interface BotTile {
  /**
   * Identifies the feature towards the server, in its states, its hiding switches and the toggle
   * request. Changing a code here alone would cut the tile off from its saved state.
   */
  code: string
  /** sorts the tiles */
  order: number
  name: string
  desc: string
  /** its benefit in a few words */
  highlight: string
  icon: string
  iconColor: string
}

/**
 * A feature with configType "related" is managed on its own page and needs relatedRoute; the
 * others in the list leave the related fields out.
 */
export interface BotFeature extends BotTile {
  /** which settings the feature has */
  configType: 'none' | 'order' | 'hello' | 'remark' | 'related'
  /** the page that manages the feature, for "related" */
  relatedRoute?: string
  relatedLabel?: string
  /** the scope of its keyword rules */
  relatedScope?: 'private' | 'group'
  /**
   * For a feature with more than one target page, as p_pullgroup has for inviting and for forced
   * joining. Its first entry repeats relatedRoute and relatedLabel, so change them together.
   */
  relatedEntries?: { key: string, label: string, route: string }[]
  /**
   * Plain texts. A number in them, such as 50 rules for each kind, doesn't follow the limits that
   * the server sends.
   */
  tips: string[]
}

/** An announced feature that can't be used yet. */
export interface BotConceptFeature extends BotTile {
  /**
   * Tells the two kinds of tile apart in a mixed list, as BotFeature has no such field.
   */
  displayOnly: true
  tapHint: 'in_development' | 'contact_service'
}

/** The server only knows the codes, so everything else is defined here. */
export const BOT_FEATURES: readonly BotFeature[] = [
  { code: 'p_redpacket', order: 10, name: '红包/福袋自动领取', desc: '私聊收到红包、人气福袋后自动领取', highlight: '秒抢不漏接', icon: 'i-ri-red-packet-fill', iconColor: 'red', configType: 'none', tips: ['私聊有人发红包 / 人气福袋时，自动为你领取', '24 小时在线，避免错过限时红包'] },
  { code: 'p_order', order: 20, name: '私聊自动确认订单', desc: '商城订单卡片自动确认收货', highlight: '加快回款', icon: 'i-ri-truck-fill', iconColor: 'orange', configType: 'order', tips: ['对方私聊发来已发货的商城订单卡片时，自动确认收货', '仅自动确认金额不超过设定上限的订单'] },
  { code: 'p_keyword', order: 30, name: '私聊关键字回复', desc: '命中关键字时自动回复', highlight: '私人客服', icon: 'i-ri-chat-quote-fill', iconColor: 'blue', configType: 'related', relatedRoute: 'member/bot-keyword?scope=private', relatedLabel: '管理私聊回复规则', relatedScope: 'private', tips: ['私聊消息命中你设定的关键字时，自动回复对应内容', '可设置多条规则与优先级（每类最多 50 条）'] },
  { code: 'p_auto_accept', order: 40, name: '新好友自动同意', desc: '有人加我好友时自动通过申请', highlight: '24h 不漏单', icon: 'i-ri-user-add-fill', iconColor: 'green', configType: 'none', tips: ['有人申请加你为好友时，自动通过', '可与「新好友打招呼」「拉入群组」联动'] },
  { code: 'p_hello', order: 50, name: '新好友打招呼', desc: '成为好友后自动发送招呼语', highlight: '第一印象', icon: 'i-ri-emotion-happy-fill', iconColor: 'cyan', configType: 'hello', tips: ['新好友通过后，自动发送你设定的招呼语', '支持换行，将原样发送给对方'] },
  {
    code: 'p_pullgroup',
    order: 60,
    name: '新好友拉入群组',
    desc: '新好友通过后自动发群邀请 / 付费强制进群',
    highlight: '社群流转',
    icon: 'i-ri-group-fill',
    iconColor: 'purple',
    configType: 'related',
    relatedRoute: 'member/bot-pullgroup',
    relatedLabel: '选择自动发送群邀请目标群',
    relatedEntries: [
      { key: 'invite', label: '选择自动发送群邀请目标群', route: 'member/bot-pullgroup' },
      { key: 'force', label: '选择自动入群目标群', route: 'member/bot-pullgroup?mode=force' },
    ],
    tips: [
      '「自动发送群邀请目标群」：新好友通过后自动发送群邀请（接收方允许自动入群则直接拉入，免费）',
      '「自动入群目标群」：直接强制把新好友拉入指定群（绕过接收方确认，每人扣流量券；流量券不足则不执行）',
      '两个目标群都需要你是群主或管理员',
    ],
  },
  { code: 'p_friend_remark', order: 65, name: '新好友自动备注', desc: '新好友通过后自动按规则打备注', highlight: '精细运营', icon: 'i-ri-edit-2-fill', iconColor: 'brown', configType: 'remark', tips: ['新好友通过后，自动把备注设为「对方昵称 + 日期 + 指定词」（例 小满0624Orvane）', '指定词可自定义（6 字以内），日期取通过当天'] },
  { code: 'g_redpacket', order: 70, name: '群红包自动领', desc: '群里出现红包时自动抢领', highlight: '群红包不缺席', icon: 'i-ri-gift-2-fill', iconColor: 'pink', configType: 'none', tips: ['你所在群出现红包时，自动为你抢领', '24 小时在线，避免错过群红包'] },
  { code: 'g_keyword', order: 80, name: '群聊关键字回复', desc: '群消息命中关键字时以本人身份回复', highlight: '群运营自动化', icon: 'i-ri-message-3-fill', iconColor: 'mauve', configType: 'related', relatedRoute: 'member/bot-keyword?scope=group', relatedLabel: '管理群聊回复规则', relatedScope: 'group', tips: ['群消息命中关键字时，以你本人身份自动回复', '可为每条规则指定生效群'] },
  { code: 'auto_course', order: 90, name: '自动播课', desc: '按设定时间把录播课自动转播到群组', highlight: '定时转播', icon: 'i-ri-video-fill', iconColor: 'olive', configType: 'related', relatedRoute: 'botcourse/index', relatedLabel: '进入自动播课管理', tips: ['把录播课按设定时间自动转播到指定群', '在「自动播课管理」中创建课程与排程'] },
]

/**
 * Takes its arguments by position, and most are strings, so the compiler doesn't notice if two
 * texts are swapped.
 */
const concept = (code: string, order: number, name: string, desc: string, highlight: string, icon: string, iconColor: string, tapHint: BotConceptFeature['tapHint']): BotConceptFeature =>
  ({ code, order, name, desc, highlight, icon, iconColor, displayOnly: true, tapHint })

/**
 * The order numbers interleave with those above: c_friend_label with 68 lands between
 * p_friend_remark with 65 and g_redpacket with 70. The server's feature switches aren't applied to
 * these tiles.
 */
export const BOT_CONCEPT_FEATURES: readonly BotConceptFeature[] = [
  concept('c_friend_label', 68, '新好友自动标签', '新好友通过后自动归入指定标签', '便捷群发', 'i-ri-price-tag-3-fill', 'blue', 'in_development'),
  concept('c_group_material', 100, '群素材中心', '沉淀群运营素材，一键分享到微信', '一键分享微信', 'i-ri-share-fill', 'green', 'contact_service'),
  concept('c_group_course', 110, '群课程收录', '一次讲课收录后长期可用', '长期可用', 'i-ri-video-fill', 'olive', 'contact_service'),
  concept('c_follow_reply', 120, '关注自动回复', '用户关注后自动触发回复', '高效触发', 'i-ri-eye-fill', 'orange', 'in_development'),
  concept('c_auto_moments', 130, '自动跟圈', '自动同步发布朋友圈内容', '高效触发', 'i-ri-gallery-fill', 'pink', 'in_development'),
  concept('c_multigroup_forward', 140, '多群同步转发', '一条消息同步转发到多个群', '高效协同', 'i-ri-share-forward-fill', 'purple', 'in_development'),
  concept('c_enterprise_kb', 150, '企业知识库', '沉淀企业知识，AI 自主应答', 'AI自主应答', 'i-ri-fire-fill', 'mauve', 'contact_service'),
]

/**
 * Returns null for an unknown code and also for an announced feature, which is how the toggle
 * ignores both.
 */
export const findBotFeature = (code: string) => BOT_FEATURES.find(feature => feature.code === code) ?? null

/**
 * Opens customer service only after the member agrees; declining does nothing.
 */
export async function onConceptTap({ tapHint }: BotConceptFeature) {
  if (tapHint !== 'contact_service')
    core.toast('该功能开发中，敬请期待')
  else if (await core.confirm('该功能需联系客服开通，是否前往在线客服咨询？', '功能开通'))
    core.navito('robot/index')
}
