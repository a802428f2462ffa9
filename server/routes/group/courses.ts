/*
 * Maps the course routes of a group to the functions that do the work. Listing, opening and
 * previewing pass their result on unchanged, while saving, importing and deleting wrap the outcome
 * in a success reply.
 */
import type { ImportedReply, SavedCourse } from '../../../src/page-group/courses/courses.dto'
import { courses } from '../../data/courses'
import { courseList, importChat, managedCourse, openCourse, previewChat, saveCourse } from '../../groups/courses'
import type { Routes } from '../../routing'
import { success } from '../../routing'

export const routes: Routes = {
  'group/course_list': courseList,
  'group/course_detail': openCourse,
  'group/course_save': (call): SavedCourse => ({ type: 'success', id: saveCourse(call) }),
  'group/course_chat_preview': previewChat,
  'group/course_import': (call): ImportedReply => ({ type: 'success', imported: importChat(call) }),

  'group/course_delete'(call) {
    // managedCourse runs before remove as part of its argument, so nothing is deleted when it
    // throws.
    call.data.remove(courses, { id: managedCourse(call, call.params.id).id })
    return success('已删除')
  },
}
