// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { UploadResult } from '../../src/core/uploads.dto'
import type { LibraryReply, LoadedMaterial, MaterialCategory, MaterialItem } from '../../src/utils/materialForward/materialForward.dto'
import type { OrvaneServer } from '../app'
import { materials } from '../data/materials'
import { type Phone, start } from '../testing'
import { decideMaterial } from './materials'

/** Member 4 is the founder, 1 a manager, 2 and 5 are ordinary members; 5 has founded another group. */
const gid = 102

/**
 * Assigned again before each test; the phones follow the order of the uids passed to `start`.
 */
let app: OrvaneServer
let founder: Phone
let manager: Phone
let member: Phone
let neighbour: Phone
beforeEach(() => {
  [app, founder, manager, member, neighbour] = start(4, 1, 2, 5)
})

/**
 * An `id` of 0 creates a material. Saving names the group as `mid`, while the list below expects
 * `gid`.
 */
const draft = { id: 0, mid: gid, cid: 1, content: '新到的柿子', media: [] }

/**
 * Returns the texts on the first page as this phone sees them, or an empty list if the reply has
 * no data. Fields in `query` override the defaults.
 */
async function seenBy(phone: Phone, query = {}) {
  const { data = [] } = await phone.get<LibraryReply<MaterialItem[]>>('groupmaterial/attachmentlist', { gid, page: 1, cid: 0, ...query })
  return data.map(({ content }) => content)
}

it('hides new and changed materials from ordinary members until they are approved', async () => {
  expect(await founder.post('groupmaterial/saveattachment', draft)).toMatchObject({ status: true })
  const { id } = app.data.find(materials, { content: draft.content })!
  expect(await seenBy(manager)).toContain(draft.content)
  expect(await seenBy(member)).not.toContain(draft.content)
  // Takes the oldest pending material of uid 4, so the founder must have no older one waiting.
  decideMaterial(app.data, 4, true)
  expect(await seenBy(member, { keyword: '柿子' })).toEqual([draft.content])
  // The draft was saved in category 1, so filtering by category 2 has to leave it out.
  expect(await seenBy(member, { cid: 2 })).not.toContain(draft.content)

  // Saving overwrites the row and sets it back to pending, even for a manager. The keyword matches
  // both the old and the new text, so the empty result shows that neither is visible.
  await manager.post('groupmaterial/saveattachment', { ...draft, id, content: '新到的柿饼' })
  expect(await seenBy(member, { keyword: '柿' })).toEqual([])
})

it('lets only managers of the group change materials, and only members see them', async () => {
  const before = app.data.rows(materials)
  const id = before[0]!.id
  // Each action gets fields that name this group or its material, so the refusal depends on who is
  // calling. The action is part of the compared value, so a failure shows which one was let
  // through.
  for (const [action, fields] of Object.entries({ saveattachment: { ...draft, id }, deleteattachment: { id }, topattachment: { id, type: 'untop' }, savecategories: { mid: gid, categories: [], removed: [1] }, checkattachmentcount: { mid: gid } }))
    expect([action, await neighbour.post(`groupmaterial/${action}`, fields)]).toMatchObject([action, { type: 'error' }])
  expect(await neighbour.get('groupmaterial/getattachment', { id })).toMatchObject({ type: 'error' })
  // Managing another group gives no access to this one's materials.
  expect(await neighbour.post('groupmaterial/saveattachment', { ...draft, id, mid: 103 })).toMatchObject({ type: 'error' })
  // A refusal must come before any write: the rows are compared in full, not just counted.
  expect(app.data.rows(materials)).toEqual(before)
  // Reading is refused too, to someone who is outside group 103.
  expect(await member.post('groupmaterial', { gid: 103 })).toMatchObject({ type: 'error', redirect: 'back' })
})

it('accepts files that the manager has uploaded, and serves them as downloads only', async () => {
  // A browser would run this script if the file were served as a page.
  const page = '<script>alert(1)</script>'
  const upload = async (phone: Phone) => (await phone.upload<{ message: UploadResult }>('attach/upload', page, { type: 'file', resfrom: 'group-material' })).message
  const [own, foreign] = [await upload(founder), await upload(manager)]
  // `fields` comes last in the media entry, so a test can replace the type and keep the rest.
  const save = ({ path, url }: UploadResult, fields = {}) =>
    founder.post('groupmaterial/saveattachment', { ...draft, media: [{ type: 'file', path, url, name: '说明.html', ...fields }] })

  // The founder can't use a file that the manager uploaded, even with its correct path. The next
  // case fails for another reason: the file is the founder's own, but its media type isn't that of
  // an image.
  expect(await save(foreign)).toMatchObject({ type: 'error' })
  expect(await save(own, { type: 'image' })).toMatchObject({ type: 'error' })
  expect(await save(own)).toMatchObject({ status: true })

  const { id } = app.data.find(materials, { content: draft.content })!
  // The manager sends back the media loaded here. The file was uploaded by the founder, so it is
  // accepted only because the material contains it already.
  const { data } = await manager.get<LibraryReply<LoadedMaterial>>('groupmaterial/getattachment', { id })
  expect(data?.media).toMatchObject([{ type: 'file', name: '说明.html' }])
  // Another manager changes the text and leaves the file.
  expect(await manager.post('groupmaterial/saveattachment', { ...draft, id, media: data?.media })).toMatchObject({ status: true })

  // The generic type and `attachment` make a browser download the file, and `nosniff` keeps it
  // from recognizing HTML by the content.
  const { headers } = await app.fetch(new Request(data!.media[0]!.url!))
  expect(['content-type', 'content-disposition', 'x-content-type-options'].map(name => headers.get(name))).toEqual(['application/octet-stream', 'attachment', 'nosniff'])
})

it('loses no category when two managers edit the list at the same time', async () => {
  const listed = async () => (await founder.get<LibraryReply<MaterialCategory[]>>('groupmaterial/categorieslist', { mid: gid })).data!
  const known = await listed()
  const [first, second, third] = known
  // Sends the entry 全部 with the id -1 along with the real categories; saving has to skip it, as
  // negative ids are not stored.
  const save = (phone: Phone, categories: MaterialCategory[], removed: number[] = []) =>
    phone.post('groupmaterial/savecategories', { mid: gid, categories: [{ id: -1, name: '全部' }, ...categories], removed })
  // The id 0 marks a new category. Both managers send it, and the second save has to find the
  // first one's row by name instead of adding a duplicate.
  const added = { id: 0, name: '失物招领' }

  await save(founder, [third!, second!, first!, added])
  // This save still starts from the list as it was before the founder's. It renames the third
  // category and deletes the first, and its order replaces the reversed one.
  await save(manager, [second!, { ...third!, name: '海报' }, added], [first!.id])
  expect((await listed()).map(({ name }) => name)).toEqual([second!.name, '海报', added.name])
  // Materials of the deleted category remain, without a category. Comparing one page with the full
  // count works as long as the group has no more than ten materials.
  expect((await seenBy(founder)).length).toBe(app.data.count(materials, { gid }))
  expect(app.data.count(materials, { cid: first!.id })).toBe(0)
})
