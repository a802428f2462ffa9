import { isOnLocalhost } from './localServer'
import { shell } from './shell'

export interface FaceVerifyResult {
  /** 1000: it is the member */
  code: number
  reason?: string
}

/** The native module that verifies the member's face with a ticket from the server. */
export interface FaceDetectModule {
  /** the device information that the server needs to issue a ticket */
  getMetaInfo?: () => unknown
  verify?: (request: { certifyId: string, extParams: Record<string, string> }, done: (result?: FaceVerifyResult) => void) => void
}

/** The module of the native shell. In a browser there is only the simulation beside the local server. */
export async function faceDetection(): Promise<FaceDetectModule | undefined> {
  const own = shell()['AP-FaceDetectModule']
  if (own || !isOnLocalhost())
    return own
  return (await import('./simulatedFaceDetection')).simulatedFaceDetection
}
