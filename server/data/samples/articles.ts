/*
 * Turns short lessons and a list of common questions into help articles with an HTML body.
 * Questions and lessons are joined into one list, and the position there determines picture,
 * cover, views and time. Inserting an entry therefore changes these values for the entries after
 * it.
 */
import { staticUrl } from '../../base/addresses'
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { articles } from '../articles'
import { samplePictures, sampleVideos } from './media'

/**
 * Keyed by category. The order of the lessons matters, since the first one in each category
 * becomes the long article.
 */
const lessons: Record<number, [title: string, about: string, steps: string[]][]> = {
  11: [
    ['怎样撤回一条消息', '发错了也不用慌', ['长按刚发出的消息，选择“撤回”。', '两分钟之内都可以撤回，对方会看到一行提示。']],
    ['让重要的聊天留在最上面', '置顶只需要一步', ['在消息列表里长按这条聊天。', '选择“置顶”，它会一直排在最前。', '再次长按可以取消。']],
    ['把几条消息合并转发', '聊天记录一次说清楚', ['长按其中一条，选择“多选”。', '勾选其余的消息，点右下角的转发。', '对方点开就能看到完整的记录。']],
    ['语音消息听不清怎么办', '贴近耳朵或者换成扬声器', ['播放时可以切换听筒和扬声器。', '听到一半离开页面，声音会自动停止。']],
    ['在聊天里发送位置', '约好见面的地方', ['点输入框旁边的加号，选择“位置”。', '在地图上选一个地点，对方点开就能导航。']],
  ],
  12: [
    ['建一个群只要两位朋友', '从通讯录里选人', ['点右上角的加号，选择“发起群聊”。', '勾选两位以上的好友，点完成。']],
    ['用入群审核挡住广告', '管理员说了算', ['打开群资料，进入群设置。', '开启“入群需审核”，每份申请都会先通知管理员。']],
    ['让群在广场上被看到', '曝光和置顶的区别', ['曝光让更多同城的人刷到这个群。', '置顶会让它在分类里排在前面，按天计费。']],
    ['群公告怎么写才有人看', '三句话就够', ['第一句说这个群是做什么的。', '第二句说什么不能发。', '第三句说有事找谁。']],
  ],
  13: [
    ['余额、流量券和福袋有什么不同', '三个账户各管各的', ['余额就是钱，可以充值，也可以提现。', '流量券用来曝光和邀请，按张计算。', '人气福袋可以抵扣一部分会员费，不能提现。']],
    ['设置一个好记又安全的支付密码', '六位数字的讲究', ['不要用生日和连号。', '连续输错会锁定一段时间，那是为了保护您。']],
    ['提现多久能到账', '审核之后按顺序打款', ['提交之后可以在提现记录里看到进度。', '被退回的金额会原路回到账户。']],
  ],
  2: [
    ['邀请好友有什么奖励', '从第一位朋友开始', ['把推广海报发给朋友，他用它注册就算您邀请的。', '注册成功，您会得到流量券。', '他购买会员，您会得到佣金。']],
    ['佣金是怎样计算的', '直接推广和间接推广', ['直接邀请的朋友消费，佣金是实付金额的百分之十。', '朋友的朋友消费，佣金是百分之五。', '用福袋抵扣的部分不计算佣金。']],
    ['什么时候能提现佣金', '到账即可申请', ['订单支付成功，佣金立刻进入佣金账户。', '满一元就可以申请提现。']],
  ],
  3: [
    ['我们为什么做Orvane', '让认识一个人变得简单', ['我们相信，好的关系从一句真诚的问候开始。', '所以这里没有打扰，只有彼此愿意的对话。']],
    ['陪伴者的三个习惯', '倾听、回应、守约', ['先听完，再说话。', '看到消息就给一个回应，哪怕只有一个表情。', '答应了的事，放进日历。']],
  ],
  4: [
    ['哪些内容不能发布', '请先读完再发第一条动态', ['违法、暴力和低俗的内容会被删除。', '冒充他人、骗取钱财的账号会被封禁。', '看到这样的内容，请长按举报。']],
    ['账号被限制了怎么申诉', '把事情说清楚', ['打开客服，选择“账号申诉”。', '附上时间和截图，我们会在三个工作日内答复。']],
  ],
}

/**
 * Each question becomes an article in category 11 with the same three generic steps. Its position,
 * counted from 1, is the issue number in the description.
 */
const questions = ['手机换了，聊天记录还在吗', '怎样关闭在线状态', '头像多大最清楚', '能不能同时登录两台手机', '收不到验证码怎么办', '怎样修改登录密码', '拉黑之后对方会知道吗', '怎样清理缓存', '字体太小怎么调大', '朋友圈可以只给好友看吗', '群主可以转让吗', '怎样找到附近的人', '漂流瓶一天能捞几次', '短视频怎样保存', '红包没领完去哪里了', '怎样开启青少年模式', '怎样注销账号', '名片怎样分享', '怎样给好友加标签', '语音通话会不会断']

/** The first article of each category also has a video and a picture. */
const sampleArticles = () => {
  // JavaScript lists integer keys in ascending order, so categories 2, 3 and 4 come before 11, 12
  // and 13 although they are written later. The keys arrive as text and are converted back to
  // numbers.
  const written = Object.entries(lessons).flatMap(([category, texts]) => texts.map(([title, description, steps], index) => ({ category: Number(category), title, description, steps, isLong: !index })))
  const asked = questions.map((title, index) => ({ category: 11, title, description: `每日一问 第${index + 1}期`, steps: ['这是大家常问的问题。', '打开“我的”，进入设置，就能找到对应的选项。', '还不清楚的话，可以问问客服。'], isLong: false }))
  // The 20 questions take the indexes 0 to 19 and the lessons follow from 20. `steps` and `isLong`
  // are split off here because they only shape the body and aren't part of the row.
  return [...asked, ...written].map(({ steps, isLong, ...article }, index) => {
    // Moves on by three pictures per article and wraps at the end of the list.
    const picture = samplePictures[index * 3 % samplePictures.length]!.file
    const video = sampleVideos[index % sampleVideos.length]!
    const media = isLong ? `<video src="${video.file}" poster="${video.poster}"></video><img width="900" src="${picture}">` : ''
    // In every five articles, the third has the shared album background as its cover, the fifth
    // has none and the others have their picture. Articles are 40,000 seconds apart, the first one
    // 2,400,000 seconds old, nearly 28 days. From index 61 on, the time would lie in the future.
    return {
      ...article,
      content: media + `<ol>${steps.map(step => `<li>${step}</li>`).join('')}</ol>`,
      cover: index % 5 === 4 ? '' : index % 5 === 2 ? staticUrl('bg_album.jpg') : picture,
      views: index * 37 % 900,
      addtime: now() - (60 - index) * 40_000,
    }
  })
}

export const seeds = [
  seed(articles, sampleArticles),
]
