/*
 * Answers with the videos of the member in uid: the bare list when show has a value, otherwise the
 * author page. An unknown uid is refused.
 */
import { findMember } from '../../data/members'
import { videosOf, authorPage } from '../../moments/videoAuthors'
import type { Routes } from '../../routing'
import { Refusal, success, text, whole } from '../../routing'

export const routes: Routes = {
  'mvideo/mine'(call) {
    const author = findMember(call.data, whole(call.params.uid))
    if (!author)
      throw new Refusal('用户不存在', { redirect: '' })
    return text(call.params.show) ? success('', { data: videosOf(call, author) }) : authorPage(call, author)
  },
}
