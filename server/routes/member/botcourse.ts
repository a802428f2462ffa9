import type { Routes } from '../../routing'
import { detail, importFromGroup, ledGroups, openGroups, overview, ownCourse, planFor, previewGroup, saveCourse, saveItems } from '../../assistant/recordedCourses'
import { saveSchedule } from '../../assistant/relay'
import { recordedCourses } from '../../data/recordedCourses'
import { signedIn, success } from '../../routing'

export const routes: Routes = {
  'member/botcourse': overview,
  'member/botcourse/plan': call => planFor(call.data, signedIn(call).uid),
  'member/botcourse/detail': detail,
  'member/botcourse/save': call => ({ id: saveCourse(call) }),

  'member/botcourse/itemsSave'(call) {
    saveItems(call)
    return success('已保存')
  },

  'member/botcourse/delete'(call) {
    call.data.remove(recordedCourses, { id: ownCourse(call, call.params.id).id })
    return success('已删除')
  },

  'member/botcourse/broadcastGroups': call => ({ items: ledGroups(call) }),
  'member/botcourse/scheduleSave': saveSchedule,

  'member/botcourse/groups': call => ({ items: openGroups(call) }),
  'member/botcourse/previewGroup': previewGroup,
  'member/botcourse/importFromGroup': call => ({ count: importFromGroup(call) }),
}
