import { core } from '@/core'

/** True for a signed-in member. A visitor sees the login prompt with this text. */
export function requireSignIn(content = '这么精彩，快点登录一起玩啊~'): boolean {
  if (core.userinfo.uid)
    return true
  core.presentLoginConfirmModal({ title: '请先登录', content })
  return false
}
