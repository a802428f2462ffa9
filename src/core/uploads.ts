import { uploadFile } from '@/platform/http'
import { askBeforeRestart } from '@/platform/newBuild'
import { newId } from '@/platform/newId'
import { showToast } from '@/platform/ui'
import { isRecord } from '@/shared/values'
import { url } from './addresses'
import { CallFailed, failureOf } from './callFailed'
import { credentialsFor, sessionStamp } from './credentials'
import { holdMask } from './loadingMask'
import { isSuccess, report } from './replies'
import { currentOrigin, rememberOrigin } from './requestOrigin'
import { checkSession } from './requests'
import { shapeOf } from './shapes'
import { state } from './state'
import type { UploadResult } from './uploads.dto'

const UPLOAD_TIMEOUT = 15 * 60_000

/** as forms keep it: the path is sent, the address shown */
export type Picture = Pick<UploadResult, 'path' | 'url'>

export interface UploadOptions {
  type?: 'image' | 'video' | 'voice' | 'audio' | 'file'
  route?: string
  fields?: Record<string, unknown>
  /** false: don't cover the screen during the upload */
  mask?: boolean
  /** id of the page that has asked for the upload, if another one may be on top by now; 0 if it isn't open any more */
  page?: number
  /** don't show connection errors */
  quiet?: boolean
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

const uploaded = shapeOf<UploadResult>()

/**
 * Uploads a file and gives its stored path and address. Rejects after a failure, which the member has seen unless
 * `quiet` is set.
 */
export async function upload(file: Blob | string, options: UploadOptions = {}): Promise<UploadResult> {
  const address = url(options.route ?? 'attach/upload')
  const session = sessionStamp()
  const origin = currentOrigin(false, options.page)
  const release = options.mask === false ? undefined : holdMask('上传中...', origin.page)
  const endUpload = askBeforeRestart(() => '正在进行的上传会中断')
  try {
    const { data: body } = await uploadFile({
      url: address,
      file,
      fields: {
        ...options.fields,
        submit: 1,
        requestid: newId(),
        unifrom: state.platform,
        type: options.type ?? 'image',
        deviceplatform: state.device,
        uploadfile: 'file',
        ...(!state.userinfo.uid && { uniauth: 'unlogin' }),
      },
      headers: credentialsFor(address).headers,
      timeout: UPLOAD_TIMEOUT,
      onProgress: options.onProgress,
      signal: options.signal,
    }).catch((error) => { throw failureOf(error, options.quiet ? undefined : '上传失败') })

    checkSession(body, session)
    rememberOrigin(body, origin)
    if (isSuccess(body) && isRecord(body.message))
      return uploaded.take(body.message)
    if (isRecord(body) && !isSuccess(body))
      report(body)
    else
      showToast({ text: '上传失败', icon: 'none' })
    throw new CallFailed('upload')
  }
  finally {
    release?.()
    endUpload()
  }
}
