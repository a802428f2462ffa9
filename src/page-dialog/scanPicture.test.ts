/*
 * Checks `scan` with a mocked download and code reader, going through the success and the failures
 * in one sequence.
 */
import { expect, it, vi } from 'vitest'
import { readCodes } from '@/platform/codeReader'
import { download } from '@/platform/files'
import { scan } from './scanPicture'

vi.mock('@/platform/codeReader', () => ({ readCodes: vi.fn(async () => ['u7', 'u8']) }))
vi.mock('@/platform/files', () => ({ download: vi.fn(async () => new Blob()) }))

it('reads the first code of a picture, or throws the reason of the failure', async () => {
  expect(await scan('a.png')).toBe('u7')
  await expect(scan('')).rejects.toThrow('IMG_LOAD_FAIL')
  // Still one call, from the first scan: an empty address is refused before any download.
  expect(download).toHaveBeenCalledOnce()
  vi.mocked(readCodes).mockResolvedValueOnce([])
  await expect(scan('a.png')).rejects.toThrow('NO_QRCODE')
  vi.mocked(readCodes).mockRejectedValueOnce(new Error('torn'))
  await expect(scan('a.png')).rejects.toThrow('torn')
  // A rejection without a message gets the general reason, whereas "torn" above was passed on
  // unchanged.
  vi.mocked(readCodes).mockRejectedValueOnce(undefined)
  await expect(scan('a.png')).rejects.toThrow('SCAN_FAIL')
  vi.mocked(download).mockRejectedValueOnce(new Error('404'))
  await expect(scan('a.png')).rejects.toThrow('DOWNLOAD_FAIL')
})
