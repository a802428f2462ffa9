import { openContactCard } from '@/platform/contactCard'
import { showActionSheet } from '@/platform/ui'
import { classifyMiniProgramCodePayload } from './codes/classify'
import type { ContactCardPayload } from './codes/contactCard'
import type { GroupCode, VelmoraCodePayload } from './codes/ownCode'
import { copy } from './device'
import { fetchGroupWxappMeta, launchGroupWxapp, openGroupInApp } from './groupInvitation'
import { holdMask } from './loadingMask'
import { navito } from './navigation'
import { onTop } from './openModes'
import { openPeerLink } from './peerLink'
import { confirm, toast } from './replies'

const useInApp = '可改用「直接APP内打开」，或保存图片后在微信「扫一扫→相册」识别'

/** Handles a code that was found in a picture; false when its type is unknown. */
export function handleMiniProgramCodePayload(text: string): boolean {
  const { type, payload } = classifyMiniProgramCodePayload(text)
  switch (type) {
    case 'velmora':
      void offerOpening(payload)
      return true
    case 'wechat_contact_card':
      showContactCard(payload)
      return true
    case 'third_party':
      toast('小程序码未报备')
      return true
    case 'unknown':
      return false
  }
}

async function offerOpening(code: VelmoraCodePayload) {
  const choice = await showActionSheet(['跳转小程序打开', '直接APP内打开'])
  if (choice === 1)
    openInApp(code)
  else if (choice === 0 && code.kind === 'group')
    await openMiniProgram(code)
  else if (choice === 0)
    await offerApp(code, '当前小程序码缺少APP拉起元信息')
}

function openInApp(code: VelmoraCodePayload) {
  if (code.kind === 'group')
    openGroupInApp(code.gid, code.fromuid, code.scene, code.invite_uid, 'scan')
  else
    navito('member/index', { uid: code.uid, fromuid: code.fromuid })
}

async function offerApp(code: VelmoraCodePayload, reason: string) {
  if (await confirm(`${reason}，${useInApp}`, '暂时无法打开', { confirmText: '直接打开', cancelText: '取消' }))
    openInApp(code)
}

async function openMiniProgram(code: GroupCode) {
  const release = holdMask('加载中')
  const meta = await fetchGroupWxappMeta(code.gid, code.fromuid).catch(() => undefined).finally(release)
  if (!meta) {
    toast('网络异常，请稍后重试或改用「直接APP内打开」')
    return
  }
  const launch = launchGroupWxapp(meta)
  if (launch.ok)
    return
  if (launch.reason === 'missing_original_id')
    await offerApp(code, '暂未配置小程序原始ID')
  else
    toast('暂时无法打开小程序，请改用「直接APP内打开」')
}

function showContactCard({ payload, profileId }: ContactCardPayload) {
  const failure = openContactCard({ payload, profileId })
  if (!failure)
    toast('已尝试拉起微信名片')
  else if (failure === 'wechat_not_found')
    toast('请先安装微信后重试')
  else
    void copy(payload, '已复制二维码内容，请打开微信扫一扫识别')
}

/** Case-insensitive: QR codes often hold web addresses in capitals, which take less space. */
const link = /^(?:https?|tel|file|weapp|wap|net|core)?:\S|\/pages\/|\/page-/i

/** Safe from strangers, since the phone asks before it dials and WeChat before it opens a mini program. */
const asksFirst = /^(?:tel|weapp):/

/**
 * Handles the text of a code: opens links that are safe from strangers and offers to copy everything else. `isScanned`: the
 * member has pointed the camera at the code, or chosen its picture; false for a code in a picture that others have sent.
 */
export async function scanResult(text: string, mode = onTop, isScanned = true): Promise<void> {
  if (!text) {
    toast('扫描结果为空，请尝试重新扫码')
    return
  }
  const code = classifyMiniProgramCodePayload(text)
  if (code.type === 'wechat_contact_card')
    showContactCard(code.payload)
  else if (link.test(text) && asksFirst.test(text))
    navito(text, {}, mode)
  else if (!link.test(text) || !openPeerLink(text, {}, mode, { isScanned }))
    await offerCopy(text)
}

async function offerCopy(text: string) {
  if (await confirm(text, '扫描结果', { confirmText: '复制到剪切板', ask: true }))
    await copy(text)
}
