/*
 * Lets members forward or edit their own WeChat card, whose saved values are in `core.userinfo`.
 * An action sheet leads either to the share panel or to a form. Saving sends the two fields as
 * separate requests and updates `core.userinfo` only when both have succeeded.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showActionSheet } from '@/platform/ui'
import { wechatCardShare } from '@/utils/chat/wechatCardShare'
import { emitQrUpdated } from '@/utils/members/wechatQrNotice'
import { sameAsNow } from '@/utils/sameAsNow'

const partNames = { msn: '微信号', wechat_qrcode: '二维码' }
type Part = keyof typeof partNames

/**
 * A failed request is turned into an error reply, so the result is false and not an exception. An
 * empty reply, or one without a type, counts as saved.
 */
async function isSaved(setkey: Part, setvalue: string): Promise<boolean> {
  const reply = await core.post<ServerReply | null>('member/account', { savespset: 'true', setkey, setvalue }, { quiet: true }).catch(() => ({ type: 'error' }))
  return !reply?.type || reply.type === 'success'
}

/** The member's own WeChat card, which can be shared and edited. */
export function useWechatCard() {
  const showshare = ref(false)
  const shareinfo = shallowRef(core.initshare('', ''))
  const editing = ref(false)
  const { busy: saving, runExclusive } = useBusy()
  const form = reactive({ msn: '', wechat_qrcode: '' })

  async function shareWechatCard() {
    const chosen = await showActionSheet(['转发', '修改'])
    if (chosen === 0)
      forwardWechatCard()
    else if (chosen === 1)
      openWechatCardEdit()
  }

  function forwardWechatCard() {
    const { uid, nickname, avatar, wechat_qrcode } = core.userinfo
    if (!wechat_qrcode) {
      core.toast('未上传微信二维码，请先点击修改上传')
      return
    }
    shareinfo.value = wechatCardShare(nickname || '我的', uid, avatar)
    showshare.value = true
  }

  function openWechatCardEdit() {
    const { msn = '', wechat_qrcode = '' } = core.userinfo
    // The form gets copies, so typing doesn't change the member's data before it is saved.
    Object.assign(form, { msn, wechat_qrcode })
    editing.value = true
  }

  const saveWechatCardProfile = () => runExclusive(async () => {
    const card = { msn: form.msn.trim(), wechat_qrcode: form.wechat_qrcode }
    if (!card.msn || !card.wechat_qrcode) {
      core.toast(card.msn ? '请先上传微信二维码' : '请先输入微信号')
      return
    }
    const isUntouched = sameAsNow(() => [form.msn, form.wechat_qrcode])
    const parts: Part[] = ['msn', 'wechat_qrcode']
    const saved = await Promise.all(parts.map(part => isSaved(part, card[part])))
    // If only the QR code fails, `saved` is [true, false]: `failed` is "wechat_qrcode" and
    // `others` is empty, so the message names that part. If both fail, the message is general.
    const [failed, ...others] = parts.filter((_, index) => !saved[index])
    if (failed) {
      core.toast(others.length ? '保存失败，请重试' : `${partNames[failed]}保存失败，其余已保存`, undefined, 'error')
      return
    }
    core.userinfo = { ...core.userinfo, ...card }
    emitQrUpdated(card.wechat_qrcode)
    // The form stays open if it was edited during the save, so that the newer input isn't lost.
    if (isUntouched())
      editing.value = false
    core.toast('保存成功', undefined, 'success')
  })

  return { showshare, shareinfo, editing, saving, form, shareWechatCard, saveWechatCardProfile }
}
