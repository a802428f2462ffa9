/*
 * Supplies the account settings before loading, with every flag off.
 */
import type { AccountRecord } from './setting.dto'

export const emptyRecord = (): AccountRecord => ({
  title: '设置',
  repassport: false,
  account: { mobile: '', weixin: '', qq: '' },
  cancellation: false,
  cancellation_pending: false,
  quicklogin: false,
})
