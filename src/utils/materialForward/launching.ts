import { osName } from '@/platform/osName'
import { showModal } from '@/platform/ui'
import { wechatAccess } from '@/platform/wechat'

const WECHAT_PACKAGE = 'com.tencent.mm'
const clonePackages = ['com.tencent.mm.clone', 'com.tencent.mm.double', 'com.tencent.mm.dual', 'com.lbe.parallel.intl']

/** The package name of a cloned WeChat app on an Android phone. */
export async function detectWeChatClones(): Promise<string | undefined> {
  if (osName() !== 'android')
    return
  const { isInstalled } = await wechatAccess()
  try {
    return clonePackages.find(name => isInstalled?.(name))
  }
  catch {
    return undefined
  }
}

/** False when WeChat can't be opened. Phones may detect this later; the member then still sees the error. */
export async function launchWeChat({ clone = false } = {}): Promise<boolean> {
  let isRequested = true
  function fail() {
    isRequested = false
    void showModal({ title: '拉起微信失败', content: '拉起微信失败，请确认已安装微信', showCancel: false })
  }
  try {
    const { launch } = await wechatAccess()
    const system = osName()
    if (launch && system === 'ios')
      launch('weixin://', fail)
    else if (launch && system === 'android')
      launch((clone && await detectWeChatClones()) || WECHAT_PACKAGE, fail)
    else
      fail()
  }
  catch (error) {
    console.warn('Opening WeChat failed:', error)
    fail()
  }
  return isRequested
}
