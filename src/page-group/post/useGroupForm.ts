import { computed, reactive, ref, shallowRef } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { GroupSettingsReply } from '@/core/groups/groups.dto'
import { leadsAway } from '@/core/replies'
import { emit } from '@/platform/events'
import { closeCovered, onLoad, onShow, usePage } from '@/platform/pages'
import { normalizeFloatIcon } from '@/shared/groups/floatIcon'
import { positiveInteger } from '@/shared/positiveInteger'
import { toInteger } from '@/shared/values'
import { isGroup, loadGroup, newGroup, readGroup, saveGroup } from '../groupSettings'
import { chosenTags } from './choices'
import { useGroupPictures } from './useGroupPictures'
import { usePositioning } from './usePositioning'

const MAX_POSTS = 99_999
/** fields that are also filled in automatically, edited on another page or saved at once; they don't count as unsaved work */
const untrackedFields = new Set(['position', 'address', 'province', 'city', 'dist', 'category', 'industry', 'float_icon', 'isExpose'])

/** The form that creates or edits a group. Changes apply only when it is saved. */
export function useGroupForm() {
  const page = usePage()
  const gid = ref(0)
  const data = shallowRef<GroupSettingsReply>()
  const postdata = reactive(newGroup())
  const failed = ref(false)
  const noticeChange = ref(false)
  const pictures = useGroupPictures(postdata)
  const { doAutoPosition } = usePositioning(postdata)
  let savedNotice = ''
  /** The floating icon may have been changed on its own page since it was loaded. */
  let isIconStale = false

  const id = computed(() => data.value?.group.id ?? 0)
  const unsaved = useUnsaved(() => Object.entries(postdata).filter(([field]) => !untrackedFields.has(field)))
  const { busy: saving, runExclusive } = unsaved

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    void load()
  })
  onShow(() => {
    isIconStale = id.value > 0
    if (isIconStale)
      void refresh()
  })

  async function load() {
    failed.value = false
    try {
      const reply = await loadGroup(gid.value)
      if (isGroup(reply, gid.value))
        take(reply)
      else
        core.report(reply, true)
      failed.value = !isGroup(reply, gid.value) && !leadsAway(reply, true)
    }
    catch (error) {
      failed.value = true
      throw error
    }
  }

  function take(reply: GroupSettingsReply) {
    const { group } = reply
    if (group.id) {
      Object.assign(postdata, readGroup(group), { tags: chosenTags(group.tags).join() })
      pictures.start(reply)
      savedNotice = postdata.notice
    }
    unsaved.markSaved()
    data.value = reply
    page.setTitle(reply.title)
    if (reply.getpos)
      void doAutoPosition()
  }

  /** Reloads what changes without saving: the icon, the exposure and the member's tickets. Keeps the edits on this page. */
  async function refresh() {
    const reply = await loadGroup(gid.value)
    if (!isGroup(reply, gid.value))
      return
    data.value = reply
    postdata.float_icon = normalizeFloatIcon(reply.group.float_icon)
    postdata.isExpose = readGroup(reply.group).isExpose
    isIconStale = false
  }

  function noticeSave() {
    noticeChange.value = postdata.notice !== savedNotice
  }

  async function isPaidCreationWanted({ pricetext, confirmtext }: GroupSettingsReply) {
    return !pricetext || (!core.guardIosProductPayment() && await core.confirm(confirmtext, '付费建群'))
  }

  function doGroupPost() {
    // Before, so that the form holds what is being sent.
    if (id.value)
      postdata.normal_user_post_limit = Math.min(MAX_POSTS, Math.max(0, toInteger(postdata.normal_user_post_limit)))
    return runExclusive(post)
  }

  async function post() {
    if (!data.value)
      return
    if (!postdata.name || !postdata.pic) {
      core.toast(postdata.name ? '请上传群组头像' : '请输入群组名称')
      return
    }
    if (id.value > 0 || await isPaidCreationWanted(data.value))
      await save()
  }

  async function save() {
    if (isIconStale)
      await refresh()
    const { notice } = postdata
    const sent = unsaved.written()
    const reply = await saveGroup(id.value, { ...postdata })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    if (id.value && noticeChange.value)
      emit('SRchangeNotice', { groupId: id.value, noticeText: notice })
    // The open chat may show changed settings, such as the name.
    if (id.value)
      emit('SRredialog', { type: 'redialog' })
    noticeChange.value = false
    savedNotice = notice
    pictures.saved()
    unsaved.markSaved(sent)
    core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
    // Going back from the new group should not lead to the page that chooses friends for a group.
    if (!id.value && reply.redirect)
      void closeCovered('page-group/create')
  }

  return { gid, id, data, postdata, failed, saving, noticeChange, pictures, load, refresh, noticeSave, doGroupPost }
}
