import type { Ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { faceDetection, type FaceDetectModule, type FaceVerifyResult } from '@/platform/faceDetection'
import { openCashier } from '@/utils/money/cashier'
import type { RealNameInfo } from './authente.dto'

interface VideoCertifyReply extends ServerReply {
  /** id of the check, which the face detection module needs */
  certifyId?: string
  /** 1 if the fee has to be paid first */
  pay_required?: number
  tid?: string
}

/** The result of the face check, which is sent with the form. */
export interface FaceProof {
  video_verify_code: number
  video_certify_id: string
  video_verify_reason: string
}

/** result code of a passed check */
const PASSED = 1000
const moduleMissing = '请先在App中集成阿里金融级实人认证插件'

interface Fee {
  feeYuan: Ref<number>
  feeText: Ref<string>
}

/** The face check for members who are considered a risk, and its fee. */
export function useFaceCheck(info: Ref<RealNameInfo>, { feeYuan, feeText }: Fee) {
  const owesFee = () => feeYuan.value > 0 && info.value.video_auth_fee_paid !== 1

  /** Returns undefined if the member hasn't passed the check, after telling them why. */
  async function check(person: { name: string, idcard: string }): Promise<FaceProof | undefined> {
    if (owesFee() && !await agreesToFee())
      return
    const module = await faceDetection()
    if (!module) {
      core.toast(moduleMissing)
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

  // Don't ask for the fee again after it has been paid.
  useEvent('ProxyPayPaid', ({ tid }) => {
    if (tid === order)
      info.value = { ...info.value, video_auth_fee_paid: 1 }
  })

  async function show({ verify }: FaceDetectModule, certifyId: string): Promise<FaceProof | undefined> {
    if (!verify) {
      core.toast(moduleMissing)
      return
    }
    const result = await new Promise<FaceVerifyResult | undefined>(done => verify({ certifyId, extParams: { ext_params_key_use_video: 'true' } }, done))
    if (Number(result?.code) === PASSED)
      return { video_verify_code: PASSED, video_certify_id: certifyId, video_verify_reason: result?.reason ?? '' }

    core.toast('视频实人认证未通过，请重试')
    await core.post('authentication/videoAuthFail', {}, { quiet: true, allowText: true })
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
