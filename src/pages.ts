/*
 * Holds the table of the app's pages and passes it, with the functions that load their files, to
 * the page registry of the platform. The rows become settings objects once, while the module
 * loads, and development adds a gallery to them. Nothing is registered until `registerAppPages`
 * runs, so that call has to come before a page or a link is opened. The settings also carry the
 * rules for links that others write, so a change in a row can open a page to strangers as well as
 * alter its looks. A new page needs a row and a file that one of the glob patterns finds.
 */
import { registerPages, type PageSettings } from '@/platform/pages'
import HomePage from './pages/index/index.vue'

/**
 * The path has neither a leading slash nor a suffix: "page-member/follow/index" belongs to
 * "/src/page-member/follow/index.vue". A row that has settings but wants the default title must
 * hold its place with `undefined`, as "page-album/index" does; an empty text there would mean
 * something else. `Omit` keeps a row from repeating `path` or `title` among its settings, where
 * they would win over the first two columns when the row is spread into an object.
 */
type Row = [path: string, title?: string, settings?: Omit<PageSettings, 'path' | 'title'>]

/**
 * Shared by the three call pages, so a change here reaches all of them. These rows have no
 * `inner`; `acts` is what marks them as pages that do something by being opened. The tests expect
 * the link "trtc/video?cid=5" to be refused, and the same link to be dropped from the `forward`
 * value of "album/post", while the rest of that link still opens. Keep `acts` when changing the
 * looks of the window, and give it to another page that starts a call.
 */
const callWindow = { lightStatusBar: true, fixed: true, acts: true, background: '#1c2127' }

/** To which chat a page sends something, if it doesn't name that chat. */
const chatQuery = ['fp', 'cid', 'type']

/**
 * Every page of the app. Without a title a page has the default one; with an empty title it sets its own.
 * Anybody can write a link to a page, with any query. A page that acts, forwards or takes money without showing the
 * member what is done and for whom is `inner`, and so is each value of its query that does, or that the page shows as
 * if it were true. Values that say where to go afterwards are in `linkQuery`.
 */
const rows: Row[] = [
  ['pages/index/index', '首页', { quit: true }],
  ['pages/index/scan', '扫一扫'],
  ['pages/auth/index', '登录', { innerQuery: ['autoWx'], linkQuery: ['rd'] }],
  ['pages/wxapp/index', '打开小程序'],
  ['pages/friend/apply', '申请添加好友'],
  ['pages/friend/news', '添加好友'],
  ['pages/friend/recommend', '好友邀请', { innerQuery: ['gid', ...chatQuery] }],
  ['pages/friend/share', '分享名片', { innerQuery: chatQuery }],
  ['pages/bind/mobile', '绑定手机号'],
  ['pages/bind/account', '绑定微信', { pullDownRefresh: true }],
  ['pages/search/index', '搜索'],
  ['pages/report/index', '投诉', { inner: true }],
  ['pages/web/index', '', { titleBarColor: '#EDEDED', innerQuery: ['title', 'bar'] }],
  ['pages/detect/index', '内容审核', { pullDownRefresh: true }],
  ['pages/web/full', '加载中...', { linkedAs: 'pages/web/index' }],
  ['pages/trtc/voice', '语音通话', callWindow],
  ['pages/trtc/video', '视频通话', callWindow],
  ['pages/trtc/videox', '视频通话', callWindow],
  ['pages/redpacket/post', '加载中...', { lightStatusBar: true, linkQuery: ['success_to'] }],
  ['pages/redpacket/detail', '红包详情', { lightStatusBar: true }],
  ['pages/redpacket/record', '红包记录', { pullDownRefresh: true, lightStatusBar: true }],
  ['pages/robot/index', '在线客服'],
  ['pages/authente/index', '实名认证', { pullDownRefresh: true }],
  ['pages/authente/manual', '人工认证'],
  ['pages/driftbottle/index', '漂流瓶', { lightStatusBar: true }],
  ['pages/driftbottle/my', '我的漂流瓶', { pullDownRefresh: true }],

  ['page-album/index', undefined, { pullDownRefresh: true, lightStatusBar: true }],
  ['page-album/detail', '查看动态'],
  ['page-album/post', '发表动态', { linkQuery: ['forward'] }],
  ['page-album/homepage', '个人主页'],

  ['page-commission/index', '分销中心', { pullDownRefresh: true }],
  ['page-commission/apply', '申请成为分销商'],
  ['page-commission/qrcode', '我的推广码', { linkQuery: ['rd'] }],
  ['page-commission/teams', '我的团队'],
  ['page-commission/sales', '分销订单'],
  ['page-commission/team-apply', '申请成为商务推广'],
  ['page-commission/team-sales', '商务推广订单'],
  ['page-commission/areas', '服务中心'],
  ['page-commission/area-apply', '申请入驻服务中心'],
  ['page-commission/area-sales', '服务中心订单'],
  ['page-commission/logs', '佣金明细'],
  ['page-commission/withdraw-logs', '佣金提现记录'],
  ['page-commission/myinvite', '我的粉丝'],
  ['page-commission/credit1-list', '流量主收益列表'],
  ['page-commission/crowd', '优质人脉'],
  ['page-commission/premium-users', '优质用户', { reachBottomDistance: 80, innerQuery: ['cname', 'prefName'] }],
  ['page-commission/study-center', '学习中心'],
  ['page-commission/study-article', '文章详情'],

  ['page-credit/index', '我的钱包', { pullDownRefresh: true }],
  ['page-credit/record', '资金记录', { pullDownRefresh: true }],
  ['page-credit/recharge', '资金管理'],
  ['page-credit/pay', '收银台', { pullDownRefresh: true, titleBar: 'platform', inner: true }],
  ['page-credit/cash', '余额提现'],
  ['page-credit/commission', '佣金提现'],
  ['page-credit/payment', '收付款', { lightStatusBar: true }],
  ['page-credit/transfer', '转账', { lightStatusBar: true }],
  ['page-credit/order', '我的订单', { pullDownRefresh: true }],
  ['page-credit/passport', '支付密码'],
  ['page-credit/cashlogs', '我的提现记录', { pullDownRefresh: true }],

  ['page-group/index', '公域群组', { pullDownRefresh: true }],
  ['page-group/detail', '群设置'],
  ['page-group/create', '创建群组', { pullDownRefresh: true }],
  ['page-group/post', '创建群组'],
  ['page-group/float-icon', '群悬浮图标'],
  ['page-group/course-list', '群课程', { pullDownRefresh: true }],
  ['page-group/course-detail', '课程详情'],
  ['page-group/course-edit', '编辑课程'],
  ['page-group/join', '申请进群'],
  ['page-group/members', '群成员', { pullDownRefresh: true }],
  ['page-group/mine', '群组', { pullDownRefresh: true }],
  ['page-group/group_qrcode', '群二维码', { pullDownRefresh: true }],
  ['page-group/invite', '群邀请', { pullDownRefresh: true }],
  ['page-group/invite_detail', '群邀请详情', { pullDownRefresh: true, innerQuery: ['nickname', 'avatar', 'count'] }],
  ['page-group/points', '群签到', { pullDownRefresh: true }],
  ['page-group/points_manage', '群积分', { pullDownRefresh: true }],
  ['page-group/points_detail', '群积分详情', { pullDownRefresh: true, inner: true }],

  ['page-member/index', '个人名片'],
  ['page-member/follow/index', '关注', { pullDownRefresh: true }],
  ['page-member/follow-labels', '关注标签', { pullDownRefresh: true }],
  ['page-member/follow-label-add', '添加分组'],
  ['page-member/follow-label-mark', '标记关注用户', { pullDownRefresh: true }],
  ['page-member/follow-label-members', '标签成员', { pullDownRefresh: true }],
  ['page-member/bot', 'Orvane AI', { pullDownRefresh: true }],
  ['page-member/bot-keyword', '关键字回复', { pullDownRefresh: true }],
  ['page-member/bot-pullgroup', '自动拉群目标', { pullDownRefresh: true }],
  ['page-member/bot-feature', '功能设置', { pullDownRefresh: true }],
  ['page-member/friend-labels', '好友标签'],
  ['page-member/friend-label-edit', '编辑标签'],
  ['page-member/friend-label-assign', '好友标签'],
  ['page-member/fan-broadcast', '群发私信', { pullDownRefresh: true }],
  ['page-member/signin', '签到奖励'],
  ['page-member/adv', '看广告赚流量券', { titleBarColor: '#667eea' }],
  ['page-member/adv-detail', '贡献值明细', { titleBarColor: '#667eea' }],
  ['page-member/qrcode', '微信二维码', { innerQuery: ['qrcode'] }],
  ['page-member/account', '个人信息'],
  ['page-member/cooperation-target', '期待合作用户群体'],
  ['page-member/group', '我的群组'],
  ['page-member/more', '更多', { inner: true }],
  ['page-member/collection', '我的收藏', { pullDownRefresh: true, innerQuery: chatQuery }],
  ['page-member/scancode', '扫码结果', { scanned: true }],
  ['page-member/setting', '设置'],
  ['page-member/vip', '购买会员', { pullDownRefresh: true, lightStatusBar: true }],
  ['page-member/cutenumber', '购买靓号', { pullDownRefresh: true }],
  ['page-member/page', '页面管理', { innerQuery: chatQuery }],
  ['page-member/teenager', '青少年模式'],
  ['page-member/exposure', undefined, { background: '#F5F6F7' }],

  ['page-advertiser/index', undefined, { background: '#F5F6F7' }],
  ['page-advertiser/logs', undefined, { background: '#F5F6F7' }],
  ['page-advertiser/dividend-records', undefined, { pullDownRefresh: true, reachBottomDistance: 80, background: '#F5F6F7' }],
  ['page-advertiser/add-reward-review', undefined, { pullDownRefresh: true, reachBottomDistance: 80, background: '#F5F6F7' }],
  ['page-advertiser/add-reward-tasks', undefined, { pullDownRefresh: true, reachBottomDistance: 80, background: '#F5F6F7' }],
  ['page-advertiser/exposure-orders', undefined, { pullDownRefresh: true, reachBottomDistance: 80, background: '#F5F6F7' }],

  ['page-botcourse/index', '自动播课', { pullDownRefresh: true }],
  ['page-botcourse/edit', '编辑录播课'],
  ['page-botcourse/import', '群聊导入', { pullDownRefresh: true }],
  ['page-botcourse/schedule', '转播排程'],

  ['page-operator/apply', '申请运营师陪跑', { pullDownRefresh: true }],
  ['page-operator/center', '运营师管理中心', { pullDownRefresh: true, background: '#d6e8ff' }],
  ['page-operator/match', '匹配运营师', { pullDownRefresh: true }],
  ['page-operator/home', '运营师主页', { pullDownRefresh: true }],
  ['page-operator/bill', '收益明细', { pullDownRefresh: true }],
  ['page-operator/review', '评价与投诉', { pullDownRefresh: true }],
  ['page-operator/bound-users', '服务用户列表', { pullDownRefresh: true, reachBottomDistance: 80 }],
  ['page-operator/user-lookup', '客户查询'],
  ['page-operator/certificate', '荣誉证书', { background: '#fff5e8' }],
  ['page-operator/fudai-exchange', '福袋兑换', { pullDownRefresh: true }],

  ['page-recommend/plan', '加入名片计划'],
  ['page-recommend/index', '名片推荐计划', { pullDownRefresh: true, reachBottomDistance: 100, titleBarColor: '#ffffff', darkPullDown: true }],
  ['page-recommend/card-details', '推荐名片详情', { lightStatusBar: true, innerQuery: ['auto_submit'] }],
  ['page-recommend/personal', '个人主页'],
  ['page-recommend/complete', '任务完成', { inner: true }],

  ['page-ranking/index', '用户列表', { pullDownRefresh: true }],
  ['page-ranking/nearby', '附近的人', { lightStatusBar: true }],
  ['page-ranking/profile', '完善资料'],
  ['page-ranking/selector', '选择标签'],

  ['page-dialog/index', '会话', { innerQuery: ['title', 'atuid', 'atname'], titleBar: 'platform', titleBarColor: '#ECEDF1', menuButton: true, fixed: true }],
  ['page-dialog/share', '分享', { pullDownRefresh: true, inner: true }],
  ['page-dialog/forward-bundle', '聊天记录'],

  ['page-player/index', '浏览', { lightStatusBar: true, background: '#000', fixed: true }],
  ['page-player/storage', '文件管理'],
  ['page-player/mine', '我的视频', { lightStatusBar: true }],

  ['page-provider/apply', '服务商申请', { pullDownRefresh: true }],
  ['page-provider/transactions', '服务商管理'],
  ['page-provider/detail', '服务商', { innerQuery: ['tid'] }],
  ['page-provider/orders', '交易订单', { pullDownRefresh: true }],
  ['page-provider/allocate', '流量券调拨'],

  ['page-material/index', '群素材', { pullDownRefresh: true }],
  ['page-material/post', '群素材发布', { pullDownRefresh: true }],
  ['page-material/category', '群素材分类', { pullDownRefresh: true }],

  ['page-mall/index', '', { pullDownRefresh: true }],
  ['page-mall/stores', '周边商家', { pullDownRefresh: true }],
  ['page-mall/console', '店铺管理', { pullDownRefresh: true }],

  ['data-center/pages/center/index', '人脉流通数据中心', { background: '#ffffff', titleBarColor: '#ffffff' }],
  ['data-center/pages/center/advertiser', '人脉流通数据中心', { background: '#ffffff', titleBarColor: '#ffffff' }],
  ['data-center/pages/center/flow', '人脉流通数据中心', { background: '#ffffff', titleBarColor: '#ffffff' }],
  ['data-center/pages/center/bonus', '人脉流通数据中心', { background: '#ffffff', titleBarColor: '#ffffff' }],
  ['data-center/pages/center/node', '人脉流通数据中心', { background: '#ffffff', titleBarColor: '#ffffff' }],
]

/**
 * A row without settings works too, since spreading `undefined` adds nothing: ['pages/index/scan',
 * '扫一扫'] becomes an object with just `path` and `title`. A missing title stays `undefined` and an
 * empty one stays an empty text, so the registry can still tell the default title from a page that
 * sets its own. The order of the spread matters only if settings contain `path` or `title`, which
 * the type of a row forbids. The mapping happens once, so a row added to `rows` after this point
 * would have no effect.
 */
const pages: PageSettings[] = rows.map(([path, title, settings]) => ({ path, title, ...settings }))

/** Page files begin with a small letter; the components beside them, with a capital, are no pages. */
const files = import.meta.glob([
  '!/src/pages/index/index.vue',
  '/src/pages/*/[a-z]*.vue',
  '/src/page-*/[a-z]*.vue',
  '/src/page-member/follow/[a-z]*.vue',
  '/src/data-center/pages/center/[a-z]*.vue',
])

// Vite replaces `import.meta.env.DEV` with a constant, so a production build drops this branch,
// and neither the gallery's entry nor its files get into the bundle. Entry and files belong
// together: the entry alone would name a page that nothing can load. The entry is pushed as a
// finished object because the rows have already been converted. The pattern needs a glob call of
// its own, since Vite accepts only literal arguments there and could not evaluate a list that is
// extended under a condition. All this runs while the module loads, before `registerAppPages` can
// be called.
if (import.meta.env.DEV) {
  pages.push({ path: 'development/gallery', title: '组件', pullDownRefresh: true })
  Object.assign(files, import.meta.glob('/src/development/[a-z]*.vue'))
}

/**
 * Call it at the start, before any address is resolved; the tests do so in `beforeAll`. The
 * entries of `files` are functions that import a page when they are called, which is what Vite's
 * glob gives by default. Registering the table therefore loads none of those pages, and each can
 * be split into a chunk of its own that is fetched when the page is first needed.
 */
export function registerAppPages(): void {
  // The home page is part of the start bundle, since every start shows it.
  const home = async () => ({ default: HomePage })
  // `home` has the same form as the loaders of the glob, a function that promises a module with a
  // `default`, so the registry can treat all pages alike. Its key is a file path, like the keys of
  // `files`, while the option `home` is a page path as in the rows; the two forms must not be
  // mixed up. The first glob pattern excludes this file, because a dynamic import beside the
  // static one at the top could not move it out of the start bundle anyway. `defaultTitle` serves
  // the rows whose title is `undefined`.
  registerPages(pages, { ...files, '/src/pages/index/index.vue': home }, { home: 'pages/index/index', defaultTitle: 'Velmora' })
}
