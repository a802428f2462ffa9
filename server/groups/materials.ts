/*
 * Keeps a group's library of materials, which are texts with files, and the categories that sort
 * them. Managers save a material with status 0; `decideMaterial` sets it to 1 or 2, and ordinary
 * members are shown those with status 1. Rows store the paths of files: `mediaRecord` turns them
 * into URLs for replies, and `readMedia` turns what the app sends back into paths. Access is
 * checked through `toolGroup` for reading and `managedToolGroup` for changes, and the group they
 * return is the one to work with.
 */
import { and, asc, desc, eq } from 'drizzle-orm'
import type { LoadedMaterial, MaterialCategory, MaterialItem, MaterialKind, MaterialMedia } from '../../src/utils/materialForward/materialForward.dto'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import { containsKeyword } from '../base/containsKeyword'
import type { Data } from '../base/database'
import { isManager } from '../data/groups'
import type { MaterialRow, StoredMedia } from '../data/materials'
import { materialCategories, materials } from '../data/materials'
import { findMember } from '../data/members'
import { uploads } from '../data/uploads'
import { paged } from '../paging'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { managedToolGroup, toolGroup } from './access'

const MAX_MATERIALS = 2000
const MAX_MEDIA = 9
const MAX_CATEGORIES = 50
const MAX_NAME_LENGTH = 20
const MAX_FILE_NAME_LENGTH = 200
const PAGE_SIZE = 10

/** The material that a request names; throws unless the caller manages its group. */
export function managedMaterial(call: Call): MaterialRow {
  // The group to check is taken from the stored row, not from the request, so managing a different
  // group doesn't help.
  const material = call.data.find(materials, { id: whole(call.params.id) })
  if (!material)
    throw new Refusal('素材不存在或已删除')
  managedToolGroup(call, material.gid)
  return material
}

/**
 * A missing or empty `poster` adds no key at all to the record.
 */
const mediaRecord = ({ type, path, name, poster }: StoredMedia): MaterialMedia =>
  ({ type, path, name, url: attachmentUrl(path), showUrl: attachmentUrl(path), ...poster && { poster: attachmentUrl(poster) } })

/**
 * Sorts the files into one list per kind. The order within a kind is kept, but not the order
 * across kinds; `loadedMaterial` keeps the full order for editing. If the author isn't found,
 * avatar and nickname are empty.
 */
function materialRecord(data: Data, { id, uid, status, top, content, media, addtime }: MaterialRow): MaterialItem {
  const { avatar = '', nickname = '' } = findMember(data, uid) ?? {}
  const ofKind = (kind: MaterialKind) => media.filter(({ type }) => type === kind).map(mediaRecord)
  return {
    id,
    status,
    top: Number(top),
    content,
    media: { image: ofKind('image'), video: ofKind('video'), file: ofKind('file') },
    dateline: addtime,
    avatar,
    nickname,
  }
}

/** A page of materials; ordinary members see approved ones only. */
export function materialPage(call: Call): MaterialItem[] {
  const { data, params } = call
  const { me, group } = toolGroup(call, params.gid)
  // A `cid` of 0 or less applies no filter, so it lists all categories together with the materials
  // that have none.
  const cid = whole(params.cid)
  // Drizzle's `and` skips conditions that are undefined, which is how the optional filters drop
  // out. The id at the end of the sort settles ties, so that pages don't overlap.
  const query = data.db.select().from(materials)
    .where(and(
      eq(materials.gid, group.id),
      isManager(data, group, me.uid) ? undefined : eq(materials.status, 1),
      cid > 0 ? eq(materials.cid, cid) : undefined,
      containsKeyword(materials.content, text(params.keyword)),
    ))
    .orderBy(desc(materials.top), desc(materials.refreshed), desc(materials.id))
  return paged(call, query, PAGE_SIZE).list.map(material => materialRecord(data, material))
}

/**
 * Categories with the same `place` follow in the order of their ids.
 */
export const libraryCategories = ({ db }: Data, gid: number): MaterialCategory[] =>
  db.select({ id: materialCategories.id, name: materialCategories.name }).from(materialCategories)
    .where(eq(materialCategories.gid, gid))
    .orderBy(asc(materialCategories.place), asc(materialCategories.id))
    .all()

/**
 * A category that isn't found in the material's own group is returned as id 0 with an empty name.
 */
export function loadedMaterial(data: Data, { gid, content, cid, media }: MaterialRow): LoadedMaterial {
  const category = data.find(materialCategories, { id: cid, gid })
  return { content, cid: category?.id ?? 0, category: category?.name ?? '', media: media.map(mediaRecord) }
}

/**
 * Throws once the group has 2000 materials; with 1999 there is room for one more. `saveMaterial`
 * calls this for new materials only, so those in a full library can still be edited.
 */
export function checkRoom(data: Data, gid: number) {
  if (data.count(materials, { gid }) >= MAX_MATERIALS)
    throw new Refusal('素材数量已达上限，请先删除不用的素材')
}

const isKind = (value: unknown): value is MaterialKind => value === 'image' || value === 'video' || value === 'file'

/** Accepts only files that this manager has uploaded, or that the material contains already. */
function readMedia({ data, params }: Call, uid: number, known: StoredMedia[]): StoredMedia[] {
  // Anything but an array counts as no files, so saving without `media` removes the files the
  // material had.
  const given = Array.isArray(params.media) ? params.media.filter(isRecord) : []
  if (given.length > MAX_MEDIA)
    throw new Refusal(`最多上传${MAX_MEDIA}个素材`)
  // Posters belong to the known files too, otherwise another manager couldn't save a video again
  // with its cover.
  const knownPaths = new Set(known.flatMap(({ path, poster }) => [path, poster]))
  // A new file must be an upload of this manager. Images and videos must also have a matching
  // media type, while `file` takes any type.
  const isOwn = (path: string, kind: MaterialKind) => path !== '' && (knownPaths.has(path)
    || (data.count(uploads, { path, uid }) > 0 && (kind === 'file' || mediaType(path).startsWith(kind))))

  // One invalid entry refuses the whole list. `saveMaterial` calls this before it writes, so the
  // stored material stays as it was.
  return given.map(({ type, path, url, name, poster }) => {
    const file = attachmentPath(text(path) || text(url))
    // Only videos have a cover; a `poster` sent with another kind is ignored.
    const cover = type === 'video' ? attachmentPath(text(poster)) : ''
    if (!isKind(type) || !isOwn(file, type) || (cover && !isOwn(cover, 'image')))
      throw new Refusal('素材文件无效，请重新上传')
    return { type, path: file, name: text(name).slice(0, MAX_FILE_NAME_LENGTH), ...cover && { poster: cover } }
  })
}

/** Saves a material; it has to be reviewed again even if it was approved before. */
export function saveMaterial(call: Call) {
  const { data, params } = call
  // An `id` of 0 means a new material. For an existing one the group comes from its row and `mid`
  // is ignored, so saving can't move a material to another group.
  const known = whole(params.id) ? managedMaterial(call) : undefined
  const { me, group } = managedToolGroup(call, known?.gid ?? params.mid)
  const content = text(params.content)
  const media = readMedia(call, me.uid, known?.media ?? [])
  if (!content && !media.length)
    throw new Refusal('请输入文字或上传素材')
  // A category of another group, or one that has been deleted meanwhile, becomes 0 instead of
  // failing the save.
  const cid = data.find(materialCategories, { id: whole(params.cid), gid: group.id })?.id ?? 0
  // These fields don't include `uid`, so a material keeps its first author when another manager
  // edits it.
  const fields = { content, media, cid, status: 0 }
  if (known) {
    data.change(materials, { id: known.id }, fields)
    return
  }
  checkRoom(data, group.id)
  data.add(materials, { ...fields, gid: group.id, uid: me.uid })
}

/**
 * Saves the categories as one manager has arranged them. Categories that others have added meanwhile are kept, and only
 * those in `removed` are deleted; their materials stay, without a category.
 */
export function saveCategories(call: Call) {
  const { data, params } = call
  const gid = managedToolGroup(call, params.mid).group.id
  // Entries with a negative id, such as the -1 of 全部, are no stored categories and are dropped
  // before the names are checked.
  const given = (Array.isArray(params.categories) ? params.categories.filter(isRecord) : [])
    .map(({ id, name }) => ({ id: whole(id), name: text(name) }))
    .filter(({ id }) => id >= 0)
  if (given.some(({ name }) => !name || name.length > MAX_NAME_LENGTH))
    throw new Refusal(`分类名称请填写1到${MAX_NAME_LENGTH}个字`)

  // The materials are released only if a category of this group was really deleted. An id from
  // another group removes nothing.
  for (const id of Array.isArray(params.removed) ? params.removed.map(whole) : []) {
    if (data.remove(materialCategories, { id, gid }))
      data.change(materials, { gid, cid: id }, { cid: 0 })
  }
  // Has to be read after the deletions, otherwise a deleted category could still be matched below
  // and get a place.
  const known = libraryCategories(data, gid)
  const ids = given.flatMap(({ id, name }) => {
    // A new category may exist already: added by another manager, or by this request before a retry.
    const row = known.find(category => id ? category.id === id : category.name === name)
    // An id that is no longer known was deleted by someone else, so it is skipped rather than
    // created again. Only entries with the id 0 add a row.
    if (!row)
      return id ? [] : data.add(materialCategories, { gid, name }).id
    data.change(materialCategories, { id: row.id }, { name })
    return row.id
  })
  // The sent order comes first, followed by the categories this manager didn't know of. With `ids`
  // 5, 3 and known ids 3, 4, 5 the result is 5, 3, 4, stored as places 0, 1, 2.
  const order = [...new Set([...ids, ...known.map(({ id }) => id)])]
  if (order.length > MAX_CATEGORIES)
    throw new Refusal(`最多${MAX_CATEGORIES}个分类`)
  order.forEach((id, place) => data.change(materialCategories, { id }, { place }))
}

/** Approves or rejects the member's oldest pending material, as an administrator would. */
export function decideMaterial(data: Data, uid: number, passed: boolean): MaterialRow | undefined {
  // Does nothing and returns undefined if the member has no pending material.
  const [material] = data.rows(materials, { uid, status: 0 })
  if (material)
    data.change(materials, { id: material.id }, { status: passed ? 1 : 2 })
  // Reads the row again, so that the caller gets it with the new status.
  return material && data.find(materials, { id: material.id })
}
