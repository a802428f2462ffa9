import { isOnLocalhost } from './localServer'
import { shell } from './shell'

export interface FaceVerifyResult {
  /** 1000: it is the member */
  code: number
  reason?: string
}

/** The native module that films the member's face for a ticket of the server. */
export interface FaceDetectModule {
  /** what the server must know of the device to make a ticket */
  getMetaInfo?: () => unknown
  verify?: (request: { certifyId: string, extParams: Record<string, string> }, done: (result?: FaceVerifyResult) => void) => void
}

/** A native shell brings the module along; a browser has none, unless the local server stands in. */
export async function faceDetection(): Promise<FaceDetectModule | undefined> {
  const own = shell()['AP-FaceDetectModule']
  if (own || !isOnLocalhost())
    return own
  return (await import('./simulatedFaceDetection')).simulatedFaceDetection
}
