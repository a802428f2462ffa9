import { computed, ref, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { chooseImages } from '@/platform/media'
import { emitQrUpdated } from '@/utils/members/wechatQrNotice'

export interface UploaderEvents {
  input: [url: string]
  picked: [picture: { url: string }]
  submitted: [saved: { url: string, updatedAt: number }]
  error: [error: { message: string }]
}

type Emit = <K extends keyof UploaderEvents>(event: K, ...payload: UploaderEvents[K]) => void

interface UploaderProps {
  value?: string | null
  autoSubmit: boolean
  disabled?: boolean
}

export function useQrcodeUpload(props: UploaderProps, emit: Emit) {
  const currentUrl = ref('')
  const uploading = ref(false)
  const persisting = ref(false)
  const busyText = computed(() => uploading.value ? '上传中...' : persisting.value ? '保存中...' : '')

  watch(() => props.value, value => currentUrl.value = value ?? '', { immediate: true })

  async function onBoxTap() {
    if (props.disabled || busyText.value)
      return
    const [picture] = await chooseImages({ compressed: true }) ?? []
    if (picture)
      await doUpload(picture.file)
  }

  async function doUpload(file: File) {
    const url = await uploaded(file)
    if (!url) {
      refuse('二维码上传失败')
      return
    }
    currentUrl.value = url
    emit('input', url)
    emit('picked', { url })
    if (props.autoSubmit)
      await persist(url)
  }

  async function uploaded(file: File): Promise<string> {
    uploading.value = true
    try {
      return (await core.upload(file, { fields: { resfrom: 'message' }, mask: false })).url
    }
    finally {
      uploading.value = false
    }
  }

  /** Stores the picture as the QR code in the member's profile. */
  async function persist(url: string) {
    persisting.value = true
    try {
      const reply = await core.post<ServerReply>('member/account', { savespset: 'true', setkey: 'wechat_qrcode', setvalue: url })
      if (reply.type && reply.type !== 'success') {
        refuse(String(reply.message || '保存失败'))
        return
      }
      core.userinfo = { ...core.userinfo, wechat_qrcode: url }
      emitQrUpdated(url)
      emit('submitted', { url, updatedAt: Date.now() })
      core.toast('保存成功', undefined, 'success')
    }
    finally {
      persisting.value = false
    }
  }

  function refuse(message: string) {
    core.toast(message)
    emit('error', { message })
  }

  return { currentUrl, busyText, onBoxTap }
}
