/** The answers of the support bot, by words in the question. */
export const robotAnswers: [words: RegExp, answer: string][] = [
  [/密码/, '在“我的 - 设置 - 账号与安全”里可以修改登录密码和支付密码。忘记时在登录页点“忘记密码”。'],
  [/好友|加人/, '点首页右上角的加号，用“扫一扫”或搜索手机号就能添加好友。'],
  [/提现|余额|充值/, '打开“我的 - 钱包”，余额可以充值，也可以提现到绑定的账户。'],
  [/群/, '在通讯录里打开“群聊”，点右上角就能创建新的群。'],
]

export const suggestedQuestions = ['如何修改密码？', '怎么添加好友？', '余额怎么提现？']

export const FALLBACK_ANSWER = '这个问题我还不会回答，换个说法试试，或联系人工客服。'
