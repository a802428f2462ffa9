import { core } from '@/core'

/** Whether a member is there to act; a visitor is asked to sign in. */
export function requireSignIn(content = '这么精彩，快点登录一起玩啊~'): boolean {
  if (core.userinfo.uid)
    return true
  core.presentLoginConfirmModal({ title: '请先登录', content })
  return false
}
