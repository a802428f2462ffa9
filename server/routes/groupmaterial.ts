/*
 * Serves the material library of a group and the purchase of the paid group tools. Replies to
 * library requests use their own envelope with status true and either data or a message; refusals
 * are thrown and do not appear in it. Reading the library passes toolGroup, and changes to a
 * single material find it through managedMaterial, which runs before the change is made. isOpen
 * uses status differently, as a number for the state of the subscription.
 */
import type { LibraryReply, LoadedMaterial, MaterialCategory, MaterialItem } from '../../src/utils/materialForward/materialForward.dto'
import { now } from '../base/dates'
import { findGroup } from '../data/groups'
import { materials } from '../data/materials'
import { managedToolGroup, toolGroup } from '../groups/access'
import { checkRoom, libraryCategories, loadedMaterial, managedMaterial, materialPage, saveCategories, saveMaterial } from '../groups/materials'
import { orderTools, toolPlans } from '../groups/toolPlans'
import type { Routes } from '../routing'
import { signedIn, success, whole } from '../routing'

/**
 * Builds the reply for actions that have nothing to return but a message, which may be empty.
 */
const done = (message: string): LibraryReply => ({ status: true, message })

export const routes: Routes = {
  // Here the group comes in as gid, while the category and room routes below receive the same kind
  // of id as mid.
  groupmaterial: (call): LibraryReply<{ id: number }> => ({ status: true, data: { id: toolGroup(call, call.params.gid).group.id } }),

  'groupmaterial/attachmentlist': (call): LibraryReply<MaterialItem[]> => ({ status: true, data: materialPage(call) }),

  'groupmaterial/categorieslist': (call): LibraryReply<MaterialCategory[]> =>
    ({ status: true, data: libraryCategories(call.data, toolGroup(call, call.params.mid).group.id) }),

  'groupmaterial/savecategories'(call) {
    saveCategories(call)
    return done('保存成功')
  },

  /** Refuses when the library is full. */
  'groupmaterial/checkattachmentcount'(call) {
    checkRoom(call.data, managedToolGroup(call, call.params.mid).group.id)
    return done('')
  },

  'groupmaterial/getattachment': (call): LibraryReply<LoadedMaterial> => ({ status: true, data: loadedMaterial(call.data, managedMaterial(call)) }),

  'groupmaterial/saveattachment'(call) {
    saveMaterial(call)
    return done('发布成功,等待审核')
  },

  'groupmaterial/topattachment'(call) {
    // Type 'top' pins the material and other values unpin it, so one route serves both buttons.
    call.data.change(materials, { id: managedMaterial(call).id }, { top: call.params.type === 'top' })
    return done('操作成功')
  },

  'groupmaterial/refreshattachment'(call) {
    // Only the refreshed time changes; the content of the material stays as it is.
    call.data.change(materials, { id: managedMaterial(call).id }, { refreshed: now() })
    return done('刷新成功')
  },

  'groupmaterial/deleteattachment'(call) {
    call.data.remove(materials, { id: managedMaterial(call).id })
    return done('删除成功')
  },

  /** Whether the group's tools (material library, points and courses) are paid for: 1 yes, 2 expired, 0 never. Open to non-members with a link to a course. */
  'groupmaterial/isOpen'(call) {
    signedIn(call)
    // An unknown group counts as 0, the same as one that never paid. With a time of 1000, the
    // result is 1 while now is below 1000 and 2 from 1000 on.
    const until = findGroup(call.data, whole(call.params.gid))?.tools_until ?? 0
    return { status: until > now() ? 1 : until ? 2 : 0 }
  },

  'groupmaterial/paylist': () => ({ status: true, data: toolPlans.map(({ desc, cents }) => ({ desc, price: cents / 100 })) }),

  'groupmaterial/open'(call) {
    // Creates the order and returns its tid, which the client needs for the payment step that the
    // message announces.
    const tid = orderTools(call.data, signedIn(call).uid, whole(call.params.gid), whole(call.params.selectedType))
    return success({ message: '即将进入支付...', tid })
  },
}
