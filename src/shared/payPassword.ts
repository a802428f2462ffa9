export const PAY_PASSWORD_LENGTH = 6

const runs = ['0123456789', '9876543210']

/** The reason why a pay password is too weak; empty for an acceptable one. */
export function payPasswordError(digits: string): string {
  if (!/^\d{6}$/.test(digits))
    return `支付密码必须是 ${PAY_PASSWORD_LENGTH} 位数字`
  if (/(\d)\1{4}/.test(digits))
    return '支付密码出现太多重复数字'
  const isRun = [0, 1].some(start => runs.some(run => run.includes(digits.slice(start, start + 5))))
  return isRun ? '支付密码出现太多连续数字' : ''
}
