/*
 * Runs the serial upload against mocked `upload` and `toast`, so that the sent pictures and the
 * shown message can be checked.
 */
import { expect, it, vi } from 'vitest'
import { toast } from '@/core/replies'
import { upload } from '@/core/uploads'
import { uploadScreenshotsSerially } from './serialUpload'

vi.mock('@/core/uploads', () => ({ upload: vi.fn() }))
vi.mock('@/core/replies', () => ({ toast: vi.fn() }))

it('uploads in order and stops at the first picture that is not stored', async () => {
  vi.mocked(upload).mockImplementation(async file => ({ path: file === 'bad' ? '' : `stored/${file}`, url: '' }))
  expect(await uploadScreenshotsSerially(['a', '', 'b'])).toEqual(['stored/a', 'stored/b'])
  expect(await uploadScreenshotsSerially([''])).toBeNull()

  // Resets the counted calls but keeps the implementation, so the 2 below stands for 'a' and
  // 'bad'; 'c' is not sent.
  vi.mocked(upload).mockClear()
  expect(await uploadScreenshotsSerially(['a', 'bad', 'c'])).toBeNull()
  expect(toast).toHaveBeenCalledWith('第 2 张图片上传失败，请重试')
  expect(upload).toHaveBeenCalledTimes(2)
})
