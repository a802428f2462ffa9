import { readCodes } from '@/platform/codeReader'
import { download } from '@/platform/files'

/** The messages of errors that `scan` throws. Errors of the code reader are passed on as they are. */
export type ScanQRError = 'IMG_LOAD_FAIL' | 'DOWNLOAD_FAIL' | 'NO_QRCODE' | 'SCAN_FAIL'

const failure = (reason: ScanQRError, cause?: unknown) => new Error(reason, { cause })

/** The text of the QR code in a picture. */
export async function scan(address: string): Promise<string> {
  if (!address)
    throw failure('IMG_LOAD_FAIL')
  const picture = await download(address).catch((error) => { throw failure('DOWNLOAD_FAIL', error) })
  const [text] = await readCodes(picture, ['QRCode']).catch((error) => { throw error?.message ? error : failure('SCAN_FAIL', error) })
  if (!text)
    throw failure('NO_QRCODE')
  return text
}
