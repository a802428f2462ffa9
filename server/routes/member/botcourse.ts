/*
 * Connects the requests for recorded courses to the functions that do the work, and wraps some of
 * their results in the object that is sent back. Several functions serve as handlers directly and
 * receive the whole call. Deleting is done here, with a filter on both the id and the owner.
 */
import { recordedCourseDetail, importFromGroup, managedGroups, recordedCourseOverview, planFor, previewGroup, saveRecordedCourse, saveItems, sourceGroups } from '../../assistant/recordedCourses'
import { saveSchedule } from '../../assistant/relay'
import { recordedCourses } from '../../data/recordedCourses'
import type { Routes } from '../../routing'
import { signedIn, success, whole } from '../../routing'

export const routes: Routes = {
  'member/botcourse': recordedCourseOverview,
  'member/botcourse/plan': call => planFor(call.data, signedIn(call).uid),
  'member/botcourse/detail': recordedCourseDetail,
  'member/botcourse/save': call => ({ id: saveRecordedCourse(call) }),

  'member/botcourse/itemsSave'(call) {
    // The result isn't used, so only an exception from `saveItems` prevents the success reply.
    saveItems(call)
    return success('已保存')
  },

  'member/botcourse/delete'(call) {
    // Succeeds even if the course was deleted before, since a refusal would close the list.
    call.data.remove(recordedCourses, { id: whole(call.params.id), uid: signedIn(call).uid })
    return success('已删除')
  },

  'member/botcourse/broadcastGroups': call => ({ items: managedGroups(call) }),
  'member/botcourse/scheduleSave': saveSchedule,

  'member/botcourse/groups': call => ({ items: sourceGroups(call) }),
  'member/botcourse/previewGroup': previewGroup,
  'member/botcourse/importFromGroup': call => ({ count: importFromGroup(call) }),
}
