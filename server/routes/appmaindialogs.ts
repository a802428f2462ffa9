/*
 * Returns the signed-in member's conversation rows together with the unread total, which is
 * counted separately instead of being summed from the rows.
 */
import type { DialogsReply } from '../../src/pages/index/index/conversations/conversations.dto'
import { countUnread, dialogRows } from '../chat/conversationList'
import type { Routes } from '../routing'
import { signedIn } from '../routing'

export const routes: Routes = {
  async appmaindialogs(call): Promise<DialogsReply> {
    const member = signedIn(call)
    return { dialogs: await dialogRows(call.data, member), noreads: countUnread(call.data, member.uid) }
  },
}
