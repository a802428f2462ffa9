import { withPermission } from './permissions'

export type CaptureProblem = 'refused' | 'missing' | 'busy'

/** Microphone or camera could not be opened. */
export class CaptureFailed extends Error {
  readonly reason: CaptureProblem

  constructor(reason: CaptureProblem, cause?: unknown) {
    super(cause instanceof Error ? `${cause.name}: ${cause.message}` : reason, { cause })
    this.name = 'CaptureFailed'
    this.reason = reason
  }
}

const reasons: Record<string, CaptureProblem> = {
  NotAllowedError: 'refused',
  SecurityError: 'refused',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
}

/** Opens microphone, camera or both; the phone may ask for permission first. The caller closes the stream. */
export async function openCapture({ audio, video }: MediaStreamConstraints): Promise<MediaStream> {
  const devices = navigator.mediaDevices as MediaDevices | undefined
  // Browsers provide media devices only to secure pages.
  if (!devices)
    throw new CaptureFailed('missing')
  const open = () => devices.getUserMedia({ audio: audio ?? false, video: video ?? false })
  try {
    return await (!video ? withPermission('microphone', open) : withPermission('camera', () => audio ? withPermission('microphone', open) : open()))
  }
  catch (error) {
    throw new CaptureFailed(reasons[(error as Error).name] ?? 'busy', error)
  }
}

export function closeCapture(stream: MediaStream | undefined): void {
  stream?.getTracks().forEach(track => track.stop())
}
