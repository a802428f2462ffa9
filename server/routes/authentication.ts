import type { RealNameInfo } from '../../src/pages/authente/index/authente.dto'
import { requiredFaceChecks } from '../data/identities'
import { FaceChecks } from '../members/faceChecks'
import { IdCardReader } from '../members/idCardReader'
import { FACE_FEE, requiredFaceCheckOf, needsFaceCheck, realNameInfo, submitIdentity } from '../members/identities'
import { createOrder } from '../money/orders'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text } from '../routing'
import { ownPicture } from '../site/uploads'

export const routes: Routes = {
  authentication: (call): RealNameInfo => realNameInfo(call.data, signedIn(call).uid),

  /** Reads the name and number from a picture of the identity card. If that fails, the member types them. */
  'authentication/ocr'(call) {
    const { uid } = signedIn(call)
    ownPicture(call, text(call.params.path))
    const read = call.use(IdCardReader).get(uid)
    return read ? success(read) : new Refusal('未能识别证件')
  },

  'authentication/getVideoCertifyId'(call) {
    const { uid } = signedIn(call)
    if (requiredFaceCheckOf(call.data, uid)?.paid === false) {
      const { tid } = createOrder(call.data, { uid, kind: 'facecheck', goods: null, title: '视频实名认证', cents: FACE_FEE })
      return success('', { pay_required: 1, tid })
    }
    return success('请完成视频认证', { certifyId: call.use(FaceChecks).issue({ uid, passed: false }) })
  },

  /** Every attempt at the face check is charged, so the next one has to be paid again. */
  'authentication/videoAuthFail'(call) {
    call.data.change(requiredFaceChecks, { uid: signedIn(call).uid }, { paid: false })
    return success('')
  },

  'authentication/post'(call) {
    const { uid } = signedIn(call)
    // Only the result that the provider has sent to this server counts, not what the phone says.
    const ticket = text(call.params.video_certify_id)
    const face = call.use(FaceChecks).peek(ticket)
    if (needsFaceCheck(call.data, uid) && !(face?.passed && face.uid === uid))
      throw new Refusal('请先完成视频实名认证')
    submitIdentity(call, uid, 'mainland', ['idcardz', 'idcardf'])
    call.use(FaceChecks).redeem(ticket)
    call.data.remove(requiredFaceChecks, { uid })
    return success('提交成功，请等待审核')
  },

  'authentication/manual'(call) {
    const region = text(call.params.region)
    submitIdentity(call, signedIn(call).uid, region, region === 'passport' ? ['idcardz', 'idcards'] : ['idcardz', 'idcardf', 'idcards'])
    return success('提交成功，请等待人工审核')
  },
}
