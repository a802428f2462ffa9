/*
 * Lists a member's favourites and lets the member rename, open, delete or send one. Each handler
 * that works on a single favourite gets it through `ownCollection`, so the id from the request is
 * matched with the signed-in member before anything is read, changed or removed.
 */
import { desc, eq } from 'drizzle-orm'
import type { CollectionDetail, CollectionList } from '../../../src/page-member/collection/collection.dto'
import { collectionItem, collectionDetail, copiedMessage } from '../../chat/collections'
import { checkMayPost, conversationOf } from '../../chat/conversations'
import { sendMessage } from '../../chat/messages'
import type { Collection } from '../../data/collections'
import { collections } from '../../data/collections'
import type { Member } from '../../data/members'
import { paged } from '../../paging'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'

const PAGE_SIZE = 15
const MAX_NAME_LENGTH = 50

/** The favourite with this number, if it is the member's own. */
function ownCollection({ data }: Call, { uid }: Member, id: unknown): Collection {
  // With the uid in the filter, another member's favourite gives the same refusal as a missing
  // one.
  const collection = data.find(collections, { id: whole(id), uid })
  if (!collection)
    throw new Refusal('该收藏不存在或已删除')
  return collection
}

/**
 * Saves a name of up to 50 characters. An empty name is accepted and clears the old one. Ownership
 * is tested first, so a wrong id is reported before a name that is too long.
 */
function rename(call: Call, me: Member) {
  const { id } = ownCollection(call, me, call.params.cid)
  const name = text(call.params.name)
  if (name.length > MAX_NAME_LENGTH)
    throw new Refusal(`备注名称最多${MAX_NAME_LENGTH}个字`)
  call.data.change(collections, { id }, { name })
  return success('备注已保存')
}

export const routes: Routes = {
  'member/collection'(call): CollectionList | ReturnType<typeof success> {
    const { data } = call
    const me = signedIn(call)
    if (call.method === 'POST')
      return rename(call, me)
    // The newest favourites come first. The query is handed to `paged` without being run here.
    const own = data.db.select().from(collections).where(eq(collections.uid, me.uid)).orderBy(desc(collections.id))
    return { title: '我的收藏', collections: paged(call, own, PAGE_SIZE).list.map(row => collectionItem(data, me, row)), pagesize: PAGE_SIZE }
  },

  'member/viewcollect'(call): CollectionDetail {
    const me = signedIn(call)
    return collectionDetail(call.data, me, ownCollection(call, me, call.params.cid))
  },

  'member/delcollect'(call) {
    const { id } = ownCollection(call, signedIn(call), call.params.cid)
    // The id alone is enough, because `ownCollection` has already tied it to the member.
    call.data.remove(collections, { id })
    return success('已删除')
  },

  'dialog/collection'(call) {
    const me = signedIn(call)
    const conversation = conversationOf(call)
    // Must come before the next line, whose arguments already build the copied message. This way
    // nothing is copied for a conversation that can't be posted to.
    checkMayPost(call.data, conversation)
    // The favourite's number arrives as `id` here, but as `cid` in the other handlers.
    sendMessage(call.data, conversation, copiedMessage(call, me, ownCollection(call, me, call.params.id)))
    return success('已发送', { redirect: 'back' })
  },
}
