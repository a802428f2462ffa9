import type { Ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { faceDetection, type FaceDetectModule, type FaceVerifyResult } from '@/platform/faceDetection'
import { openCashier } from '@/utils/money/cashier'
import type { RealNameInfo } from './authente.dto'

interface VideoCertifyReply extends ServerReply {
  /** the ticket that the module shows a face for */
  certifyId?: string
  /** 1 when the fee comes first */
  pay_required?: number
  tid?: string
}

/** What goes along with the form once the face has been seen. */
export interface FaceProof {
  video_verify_code: number
  video_certify_id: string
  video_verify_reason: string
}

const passed = 1000
const missing = '请先在App中集成阿里金融级实人认证插件'

interface Fee {
  feeYuan: Ref<number>
  feeText: Ref<string>
}

/** The video check of a member at risk, and its fee. */
export function useFaceCheck(info: Ref<RealNameInfo>, { feeYuan, feeText }: Fee) {
  const owesFee = () => feeYuan.value > 0 && info.value.video_auth_fee_paid !== 1

  /** Undefined when the check ended without the member having passed; they know why. */
  async function check(person: { name: string, idcard: string }): Promise<FaceProof | undefined> {
    if (owesFee() && !await agreesToFee())
      return
    const module = await faceDetection()
    if (!module) {
      core.toast(missing)
      return
    }
    const reply = await core.post<VideoCertifyReply>('authentication/getVideoCertifyId', { ...person, metaInfo: metaInfoOf(module) })
    if (reply?.pay_required === 1 && reply.tid)
      await offerCashier(reply.tid, reply.message)
    else if (core.isSuccess(reply) && reply.certifyId)
      return show(module, reply.certifyId)
    else
      core.report(reply)
  }

  const agreesToFee = () =>
    core.confirm(`需先支付${feeText.value}（优先从钱包扣除）后再进入视频认证，是否继续？`, '实名认证确认', { cancelText: '取消', confirmText: '继续' })

  let order = ''

  async function offerCashier(tid: string, message: unknown) {
    order = tid
    const text = feeYuan.value > 0 ? `请先支付${feeText.value}后再进行视频实名认证` : '即将进入视频实名认证'
    if (await core.confirm(String(message || text), '温馨提示', { cancelText: '取消', confirmText: '去支付' }))
      openCashier({ tid })
  }

  // Who has just paid isn't asked for the fee again.
  useEvent('ProxyPayPaid', ({ tid }) => {
    if (tid === order)
      info.value = { ...info.value, video_auth_fee_paid: 1 }
  })

  async function show({ verify }: FaceDetectModule, certifyId: string): Promise<FaceProof | undefined> {
    if (!verify) {
      core.toast(missing)
      return
    }
    const result = await new Promise<FaceVerifyResult | undefined>(done => verify({ certifyId, extParams: { ext_params_key_use_video: 'true' } }, done))
    if (Number(result?.code) === passed)
      return { video_verify_code: passed, video_certify_id: certifyId, video_verify_reason: result?.reason ?? '' }

    core.toast('视频实人认证未通过，请重试')
    await core.post('authentication/videoAuthFail', {}, { quiet: true })
    info.value = { ...info.value, video_auth_fee_paid: 0 }
  }

  return { check, owesFee }
}

function metaInfoOf({ getMetaInfo }: FaceDetectModule): string {
  try {
    const info = getMetaInfo?.() ?? ''
    return typeof info === 'string' ? info : JSON.stringify(info)
  }
  catch {
    return ''
  }
}
