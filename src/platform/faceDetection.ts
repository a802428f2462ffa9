import { isBesideLocalServer } from './localServer'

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

interface Shell {
  modules?: { 'AP-FaceDetectModule'?: FaceDetectModule }
}

/** A native shell brings the module along; a browser has none, unless the local server stands in. */
export async function faceDetection(): Promise<FaceDetectModule | undefined> {
  const { orvaneShell: shell } = window as { orvaneShell?: Shell }
  const module = shell?.modules?.['AP-FaceDetectModule']
  if (module || !isBesideLocalServer())
    return module
  return (await import('./simulatedFaceDetection')).simulatedFaceDetection
}
