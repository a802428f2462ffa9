import { CaptureFailed } from '@/platform/capture'
import { appAuthorizations } from '@/platform/permissions'
import type { CallMode } from '@/utils/calls/session'

/** Whether the member has already granted the permissions that a call needs. */
export async function isAllowed(mode: CallMode): Promise<boolean> {
  const { cameraAuthorized, microphoneAuthorized } = await appAuthorizations()
  return microphoneAuthorized === 'authorized' && (mode === 'voice' || cameraAuthorized === 'authorized')
}

/** The message that tells the member why microphone or camera aren't available. */
export async function captureProblem(error: unknown, mode: CallMode): Promise<string> {
  const reason = error instanceof CaptureFailed ? error.reason : 'busy'
  const devices = mode === 'video' ? '麦克风或摄像头' : '麦克风'
  if (reason === 'missing')
    return `未找到可用的${devices}`
  if (reason === 'busy')
    return `${devices}被占用，无法通话`
  const { microphoneAuthorized } = await appAuthorizations()
  return mode === 'video' && microphoneAuthorized === 'authorized' ? '未授权录像权限' : '麦克风已被禁止'
}
