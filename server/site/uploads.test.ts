// @vitest-environment node
import { readdirSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import type { UploadResult } from '../../src/core/uploads.dto'
import type { OrvaneServer } from '../app'
import { findMember } from '../data/members'
import { moments } from '../data/moments'
import { orders } from '../data/orders'
import { type Phone, start } from '../testing'
import { MAX_FORM_BYTES, receiveForm } from './forms'
import { removeUnusedUploads } from './unusedUploads'

let app: OrvaneServer
let lin: Phone

beforeEach(() => {
  [app, lin] = start(1)
})

const picture = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')
/**
 * Bytes 4 to 7 read ftyp and the next four mp42, which is enough to be detected as mp4; the rest
 * is filler.
 */
const film = Buffer.concat([Buffer.from('\0\0\0\x18ftypmp42', 'latin1'), Buffer.alloc(300_000, 7)])
const files = () => readdirSync(app.data.uploads)

async function upload(file: Buffer, fields = {}) {
  const { message } = await lin.upload<{ message: UploadResult }>('attach/upload', new Uint8Array(file), fields)
  return message
}

it('removes files after a day that no table refers to', async () => {
  const [avatar, poster, sold, forgotten, fresh] = [await upload(picture), await upload(picture), await upload(picture), await upload(picture), await upload(picture)]
  const [shown, unseen] = [await upload(film, { type: 'video', poster: poster!.path }), await upload(film, { type: 'video' })]
  await lin.post('member/account', { setkey: 'avatar', setvalue: avatar!.path })
  // The moment names the video by its id, so the video's path counts as used only through its row
  // in uploads, and the poster only through the video.
  app.data.add(moments, { uid: 1, vid: Number(shown.vid), addtime: 1 })
  // Here the name is nested within a column's value, where the cleanup finds it by its pattern.
  app.data.add(orders, { tid: 't', uid: 1, kind: 'x', title: '', cents: 1, price: 1, addtime: 1, goods: { pictures: [sold!.path] } })
  // Dates the files to one second after 1970 began, so they count as old; fresh keeps its time and
  // stays without any reference.
  for (const name of files().filter(name => name !== fresh!.path))
    utimesSync(join(app.data.uploads, name), 1, 1)
  expect(findMember(app.data, 1)?.avatar).toContain(avatar!.path)

  await removeUnusedUploads(app.data)
  expect(files().sort()).toEqual([avatar, poster, sold, fresh, shown].map(kept => kept!.path).sort())
  expect(files()).not.toContain(forgotten!.path)
  expect(files()).not.toContain(unseen.path)
})

// The text matches no known signature, and film is detected as mp4, whose type isn't in the image
// family. Both are refused before the file is moved into the folder.
it.each([
  ['a text', Buffer.from('hello'), {}],
  ['a video that is sent as a picture', film, { type: 'image' }],
])('doesn\'t store %s', async (_, file, fields) => {
  expect(await lin.upload('attach/upload', new Uint8Array(file), fields)).toMatchObject({ type: 'error', message: '不支持的文件格式' })
  expect(files()).toEqual([])
})

it('accepts only a few profile pictures from visitors', async () => {
  const send = async (fields: Record<string, string>, file = picture) => {
    const body = new FormData()
    Object.entries({ ...fields, type: 'image' }).forEach(([name, value]) => body.set(name, value))
    body.set('file', new File([new Uint8Array(file)], 'a.png'))
    return (await app.fetch(new Request('http://localhost/api/m/velmora?i=1&r=attach.upload', { method: 'POST', body }))).json()
  }
  const portrait = { resfrom: 'member-avatar' }
  expect(await send({})).toMatchObject({ type: 'error', redirect: 'login' })
  // Still begins as a PNG, so only the size of over 3,000,000 bytes is at fault.
  expect(await send(portrait, Buffer.concat([picture, Buffer.alloc(3_000_000)]))).toMatchObject({ message: '文件过大，请重新选择' })
  // Counts from 2 to 19, so 18 uploads pass before the next is refused, which matches the 18 files
  // below.
  for (let sent = 2; sent < 20; sent++)
    expect(await send(portrait)).toMatchObject({ type: 'success' })
  expect(await send(portrait)).toMatchObject({ message: '操作过于频繁，请稍后再试' })
  expect(files()).toHaveLength(18)
})

it('reads an upload to its end although it can\'t be stored, since phones only read the reply then', async () => {
  const form = new FormData()
  form.set('file', new File([new Uint8Array(film)], 'a.mp4'))
  const { headers, body } = new Response(form)
  let isRead = false
  // flush runs when the source has ended, not when the reader cancels, so isRead proves that the
  // body was read through.
  const watched = body!.pipeThrough(new TransformStream({ flush: () => void (isRead = true) }))
  // The headers carry the multipart boundary, and Node demands duplex for a body that is a stream.
  const request = new Request('http://localhost', { method: 'POST', headers, body: watched, duplex: 'half' } as RequestInit)
  // The folder doesn't exist, so writing the file fails.
  await expect(receiveForm(request, join(app.data.uploads, 'missing'), MAX_FORM_BYTES)).rejects.toThrow('上传中断，请重试')
  expect(isRead).toBe(true)
})
