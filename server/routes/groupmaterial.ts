import type { LibraryReply, LoadedMaterial, MaterialCategory, MaterialItem } from '../../src/utils/materialForward/materialForward.dto'
import type { Routes } from '../routing'
import { now } from '../base/dates'
import { findGroup } from '../data/groups'
import { materials } from '../data/materials'
import { managedToolGroup, toolGroup } from '../groups/access'
import { checkRoom, libraryCategories, loadedMaterial, managedMaterial, materialPage, saveCategories, saveMaterial } from '../groups/materials'
import { createOrder } from '../money/orders'
import { Refusal, signedIn, success, whole } from '../routing'

const plans = [
  { days: 30, cents: 3000, desc: '一个月 ¥30' },
  { days: 365, cents: 28_800, desc: '一年 ¥288' },
]

const done = (message: string): LibraryReply => ({ status: true, message })

export const routes: Routes = {
  groupmaterial: (call): LibraryReply<{ id: number }> => ({ status: true, data: { id: toolGroup(call, call.params.gid).group.id } }),

  'groupmaterial/attachmentlist': (call): LibraryReply<MaterialItem[]> => ({ status: true, data: materialPage(call) }),

  'groupmaterial/categorieslist': (call): LibraryReply<MaterialCategory[]> =>
    ({ status: true, data: libraryCategories(call.data, toolGroup(call, call.params.mid).group.id) }),

  'groupmaterial/savecategories'(call) {
    saveCategories(call)
    return done('保存成功')
  },

  /** Whether another one may be written. */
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
    call.data.change(materials, { id: managedMaterial(call).id }, { top: call.params.type === 'top' })
    return done('操作成功')
  },

  'groupmaterial/refreshattachment'(call) {
    call.data.change(materials, { id: managedMaterial(call).id }, { refreshed: now() })
    return done('刷新成功')
  },

  'groupmaterial/deleteattachment'(call) {
    call.data.remove(materials, { id: managedMaterial(call).id })
    return done('删除成功')
  },

  /** Whether a group has material library, points and courses; somebody may ask who has got a link to a course. */
  'groupmaterial/isOpen'(call) {
    signedIn(call)
    const until = findGroup(call.data, whole(call.params.gid))?.tools_until ?? 0
    return { status: until > now() ? 1 : until ? 2 : 0 }
  },

  'groupmaterial/paylist': () => ({ status: true, data: plans.map(({ desc, cents }) => ({ desc, price: cents / 100 })) }),

  'groupmaterial/open'(call) {
    const { uid } = signedIn(call)
    const group = findGroup(call.data, whole(call.params.gid))
    const plan = plans[whole(call.params.selectedType)]
    if (!group || group.uid !== uid || !plan)
      throw new Refusal('仅群主可开通')
    const { tid } = createOrder(call.data, { uid, kind: 'grouptools', goods: { gid: group.id, days: plan.days }, title: `开通群工具：${group.name}`, cents: plan.cents })
    return success({ message: '即将进入支付...', tid })
  },
}
