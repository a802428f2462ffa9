/*
 * Manages the labels that a member gives to followed members: the labels themselves, who carries
 * them, and lists filtered by them. The lists share one query from asked, read either page by page
 * or as a capped list of uids for choosing many at once. The label argument has three meanings
 * throughout: an id, 0 for unlabelled and undefined for no filter, so 0 and undefined must not be
 * mixed up.
 */
import type { FollowPage } from '../../src/page-member/follow/follow.dto'
import type { FolloweeUids, FollowLabelsReply } from '../../src/page-member/follow-labels/followLabels.dto'
import { countedLabels, findFollowLabel, labelFollowees, removeFollowLabel, saveFollowLabel } from '../members/followLabels'
import { followeesOf, followRows } from '../members/follows'
import { paged } from '../paging'
import type { Call, Routes } from '../routing'
import { idsIn, Refusal, signedIn, success, text, whole } from '../routing'

/** how many members can be chosen at once */
const MAX_CHOSEN = 1000

/** The followed members with this label, without any label (0), or all of them (undefined). */
function asked(call: Call, label?: number) {
  const me = signedIn(call)
  // 0 and undefined skip the check, as neither names a label that could be looked up.
  if (label)
    findFollowLabel(call.data, me, label)
  return followeesOf(call.data, me, text(call.params.keyword), label)
}

function followeePage(call: Call, label?: number): FollowPage {
  const { list, page, pagesize } = paged(call, asked(call, label))
  return { list: followRows(call.data, signedIn(call), list.map(({ uid }) => uid)), page, pagesize }
}

function allFollowees(call: Call, label?: number): FolloweeUids {
  // Reads one row more than is returned, to learn whether there are more. With 1000 followees
  // capped is false; with 1001 it is true and the last one is cut off.
  const uids = asked(call, label).limit(MAX_CHOSEN + 1).all().map(({ uid }) => uid)
  return { uids: uids.slice(0, MAX_CHOSEN), capped: uids.length > MAX_CHOSEN }
}

/** The label that the call names, undefined for all followed members. */
const namedLabel = ({ params }: Call) => whole(params.label_id) || undefined

function chosen({ params }: Call): number[] {
  // The list wins over the single target_uid, which counts only if target_uids is missing or
  // empty.
  const uids = idsIn(params.target_uids || params.target_uid)
  if (uids.length > MAX_CHOSEN)
    throw new Refusal(`最多选择 ${MAX_CHOSEN} 人`)
  return uids
}

const actions: Record<string, (call: Call) => unknown> = {
  create(call) {
    const me = signedIn(call)
    const { id } = saveFollowLabel(call.data, me, text(call.params.name))
    // Comes after saving because the members are assigned by the id of the new label.
    labelFollowees(call.data, me, id, chosen(call))
    return success('已新建', { data: { id } })
  },

  rename(call) {
    // create saves without an id. A missing label_id becomes -1 here, so that a rename is still
    // passed on with an id.
    saveFollowLabel(call.data, signedIn(call), text(call.params.name), whole(call.params.label_id) || -1)
    return success('已保存')
  },

  delete(call) {
    removeFollowLabel(call.data, signedIn(call), whole(call.params.label_id))
    return success('已删除')
  },
}

export const routes: Routes = {
  'followlabel/main': (call): FollowLabelsReply => ({ title: '关注标签', labels: countedLabels(call.data, signedIn(call)) }),

  'followlabel/labels': (call): FollowLabelsReply => ({ labels: countedLabels(call.data, signedIn(call)) }),

  'followlabel/save'(call) {
    const name = text(call.params.action)
    // Looks at own keys only, so that an inherited name such as toString is refused instead of
    // being called as an action.
    if (!Object.hasOwn(actions, name))
      throw new Refusal('参数错误')
    return actions[name]!(call)
  },

  'followlabel/assign'(call) {
    if (!labelFollowees(call.data, signedIn(call), whole(call.params.label_id), chosen(call)))
      throw new Refusal('请先关注对方')
    return success('已设置')
  },

  'followlabel/unassign'(call) {
    const me = signedIn(call)
    const { id } = findFollowLabel(call.data, me, whole(call.params.label_id))
    // Chosen members without this label are left out, as setting them to 0 would take away a
    // different label. If 5 and 6 are chosen and 6 and 7 carry the label, only 6 changes. The
    // empty keyword keeps a search from narrowing the carriers.
    const carriers = new Set(followeesOf(call.data, me, '', id).all().map(({ uid }) => uid))
    const count = labelFollowees(call.data, me, 0, chosen(call).filter(uid => carriers.has(uid)))
    return success(`已移除 ${count} 人`)
  },

  'followlabel/unmarked': call => followeePage(call, 0),
  'followlabel/following': call => followeePage(call, namedLabel(call)),

  'followlabel/unmarkedUids'(call) {
    // The rows are built from the capped uids, so items never covers more members than uids does.
    const all = allFollowees(call, 0)
    return { ...all, items: followRows(call.data, signedIn(call), all.uids) }
  },
  'followlabel/followingUids': call => allFollowees(call, namedLabel(call)),
}
