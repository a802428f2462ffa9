import type { FaceDetectModule } from './faceDetection'
import { request } from './http'
import { showModal } from './ui'

/** Replaces the camera check by a question to the member. The local server receives the answer as if from the provider. */
export const simulatedFaceDetection: FaceDetectModule = {
  getMetaInfo: () => ({ deviceType: 'browser' }),
  async verify({ certifyId }, done) {
    const { confirmed } = await showModal({ title: '视频实人认证（模拟）', content: '请正对摄像头', confirmText: '是本人', cancelText: '不是本人' })
    await request({ url: '/development/face', method: 'POST', data: { certifyId, passed: confirmed } }).catch(() => {})
    done(confirmed ? { code: 1000, reason: '' } : { code: 2006, reason: '人脸比对不通过' })
  },
}
