/*
 * Sorts a failed capture into missing, occupied or forbidden devices, and looks up permissions
 * only for the last.
 */
import { CaptureFailed } from '@/platform/capture'
import { appAuthorizations } from '@/platform/permissions'
import type { CallMode } from './session'

/** Why a call has neither voice nor picture, for the member. */
export async function captureProblem(error: unknown, mode: CallMode): Promise<string> {
  // Errors of any other kind count as an occupied device.
  const reason = error instanceof CaptureFailed ? error.reason : 'busy'
  const devices = mode === 'video' ? '麦克风或摄像头' : '麦克风'
  if (reason === 'missing')
    return `未找到可用的${devices}`
  if (reason === 'busy')
    return `${devices}被占用，无法通话`
  const { microphoneAuthorized } = await appAuthorizations()
  // If the microphone is allowed, a video call blames the camera.
  return mode === 'video' && microphoneAuthorized === 'authorized' ? '未授权录像权限' : '麦克风已被禁止'
}
