import { rowOf, savedContent } from '@/components/forms/MediaRows/courseBody'
import type { CourseBody, CourseKind } from '@/components/forms/MediaRows/mediaRows.dto'
import type { KnownRow, MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import { shapeOf } from '@/core/shapes'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { parseRecord } from '@/shared/values'
import type { BotCourseItem, ShownItem } from '../botcourse.dto'

/** The fields of an item besides its content. */
export type ItemFacts = Pick<BotCourseItem, 'is_teaser' | 'src' | 'src_msg_id'>

export const newFacts = (): ItemFacts => ({ is_teaser: 0, src: 'manual', src_msg_id: 0 })

const kinds: readonly CourseKind[] = ['image', 'video', 'voice']

const bodies = shapeOf<CourseBody>()

/** Servers send an object, its JSON text, or only the text. */
const readBody = (body: ShownItem['body']): CourseBody => typeof body === 'string' && !parseRecord(body) ? { text: body } : bodies.read(body)

/** The items of a reply as rows of the editor. Texts from a chat become plain text, so that they can be edited. */
export function mapItems(list: ShownItem[] = []): KnownRow<ItemFacts>[] {
  return list.map((item) => {
    const kind = kinds.find(kind => kind === item.type) ?? 'text'
    const body = readBody(item.body)
    const isChatText = kind === 'text' && item.src === 'group_import'
    const facts: ItemFacts = {
      is_teaser: Number(item.is_teaser === 1),
      src: item.src === 'group_import' && !isChatText ? 'group_import' : 'manual',
      src_msg_id: item.src_msg_id,
    }
    return rowOf(kind, item.type || kind, isChatText ? { ...body, text: htmlToPlainText(body.text) } : body, facts, item.display)
  })
}

/** The item to save for a row. */
export function itemOf(row: MediaRow<ItemFacts>): BotCourseItem {
  const { is_teaser, src, src_msg_id } = row.own
  return { ...savedContent(row, 'path') as Pick<BotCourseItem, 'type' | 'body'>, is_teaser, src, src_msg_id }
}
