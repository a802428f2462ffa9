import type { DetailedMethod, WithdrawalData } from './withdrawal.dto'

interface Detail {
  key: string
  title: string
  placeholder: string
}

/** The fields that the member fills in for each method. */
export const methodDetails: Record<DetailedMethod, Detail[]> = {
  bank: [
    { key: 'name', title: '开户银行', placeholder: '请输入开户银行名称' },
    { key: 'branch', title: '所属支行', placeholder: '请输入开户支行的网点名称' },
    { key: 'realname', title: '真实姓名', placeholder: '请输入银行卡开户姓名' },
    { key: 'account', title: '银行账号', placeholder: '请输入您的银行卡号' },
  ],
  alipay: [
    { key: 'account', title: '支付宝', placeholder: '请输入支付宝账号' },
    { key: 'realname', title: '真实姓名', placeholder: '请输入支付宝认证姓名' },
  ],
  wechat_transfer: [{ key: 'account', title: '微信号', placeholder: '请输入您的微信号' }],
}

export const isDetailed = (method?: string): method is DetailedMethod => method !== undefined && Object.hasOwn(methodDetails, method)

/** Empty fields for each method; those of the last used method are filled in. */
export function savedDetails({ method, ...saved }: WithdrawalData['userset'] = {}): Record<string, Record<string, string>> {
  return Object.fromEntries(Object.entries(methodDetails).map(([name, details]) =>
    [name, Object.fromEntries(details.map(({ key }) => [key, name === method ? saved[key] ?? '' : '']))]))
}
