/*
 * Edits when a recorded course is sent and to which groups. The stored schedule is loaded first,
 * then the available groups, which trim the stored selection; only after that does the form count
 * as loaded and unchanged. Saving is refused until then, checks the choices only for an enabled
 * schedule, and sends days and groups as text. The plan's group limit arrives separately and
 * restricts only new selections.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { Sparse } from '@/core/configuration.dto'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { getBotData, postBotData } from '@/utils/assistantReply'
import type { BotCourseDetail, BotCourseGroup, BotPlan, SavedSchedule } from '../botcourse.dto'
import { canonicalizeGroupsById, canonicalizeSelectedGroupIds, countGroupsByRole, filterGroupsByRole, intersectSelectedWithAvailable, ROLE_ALL } from '../groupRoles'
import { loadCourse } from '../loadCourse'
import { buildScheduleSaveFeedback } from './feedback'

const allWeekdays = [1, 2, 3, 4, 5, 6, 7]

/**
 * The stored groups may be JSON text or a ready list. Broken text gives undefined, which
 * canonicalizeSelectedGroupIds turns into an empty selection.
 */
function readList(value: unknown): unknown {
  try {
    return typeof value === 'string' ? JSON.parse(value) : value
  }
  catch {
    return undefined
  }
}

/** The number at the start of an input; the text itself when there is none. */
function numberOrText(value: string): number | string {
  // '20秒' gives 20, while '' stays '' and is sent as it is.
  const number = Number.parseFloat(value)
  return Number.isNaN(number) ? value : number
}

/** The times at which a recorded course is sent, and the groups that receive it. */
export function useSchedule() {
  const courseId = ref(0)
  const groupQuota = ref(3)
  // Undefined until the groups have been loaded, which differs from an empty list. Counting and
  // filtering accept both.
  const groups = shallowRef<BotCourseGroup[]>()
  const selectedGids = ref<number[]>([])
  const filterRole = ref(ROLE_ALL)
  const weekdays = ref([...allWeekdays])
  // The number fields hold text, as typed into the inputs. numberOrText converts them on saving.
  const form = reactive({ start_time: '08:00', interval_sec: '20', loop_mode: 'full_round', loop_count: '1', loop_interval_min: '120', enabled: 0 })
  const isLoaded = ref(false)
  const goBackSoon = useDelayedBack(1200)
  // Only these three count as edits; changing the role filter doesn't.
  const unsaved = useUnsaved(() => [form, weekdays.value, selectedGids.value])
  const { busy: saving, runExclusive } = unsaved

  const { failed, load: fetch } = usePageData(async (): Promise<Partial<BotCourseDetail> | ServerReply | undefined> => {
    const course = await loadCourse(courseId.value)
    // A course without a schedule still gives an object, so init can tell a schedule never set
    // from a failed load.
    return course && !core.isServerReply(course) ? { schedule: course.schedule } : course
  })

  async function init() {
    const course = await fetch()
    // Saving without the loaded schedule would overwrite it with the defaults.
    if (!course)
      return
    const { schedule } = course
    if (schedule) {
      // '1,3,9' gives [1, 3]. A missing or empty text means every day.
      weekdays.value = schedule.weekdays ? schedule.weekdays.split(',').map(toInteger).filter(day => allWeekdays.includes(day)) : [...allWeekdays]
      selectedGids.value = canonicalizeSelectedGroupIds(readList(schedule.target_gids))
      // Missing values and 0 get the defaults, so an interval of 0 becomes '20'. Any loop mode
      // other than 'teaser' is read as 'full_round'.
      Object.assign(form, {
        start_time: schedule.start_time || '08:00',
        interval_sec: String(schedule.interval_sec || 20),
        loop_mode: schedule.loop_mode === 'teaser' ? 'teaser' : 'full_round',
        loop_count: String(schedule.loop_count || 1),
        loop_interval_min: String(schedule.loop_interval_min || 120),
        enabled: schedule.enabled,
      })
    }
    // Not awaited: the form can be used with the initial limit of 3 until the plan arrives.
    void loadPlan()
    // Runs even when the groups fail to load, so the form doesn't stay locked. The state is marked
    // as saved after the selection was trimmed; otherwise a group that has vanished would look
    // like an edit by the user.
    await loadGroups().finally(() => {
      isLoaded.value = true
      unsaved.markSaved()
    })
  }

  async function loadPlan() {
    const plan = await getBotData<Sparse<BotPlan>>('member.botcourse.plan')
    // A limit of 0 is kept, and toggleGid treats it as no limit.
    groupQuota.value = plan?.quota?.group ?? groupQuota.value
  }

  async function loadGroups() {
    const found = await getBotData<{ items: BotCourseGroup[] }>('member.botcourse.broadcastGroups')
    if (!found)
      return
    groups.value = canonicalizeGroupsById(found.items)
    // Without a list in the reply the selection stays. Matching it with the empty groups would
    // clear it.
    if (found.items)
      selectedGids.value = intersectSelectedWithAvailable(selectedGids.value, groups.value)
  }

  const isEveryday = computed(() => weekdays.value.length === allWeekdays.length)
  const toggleEveryday = () => weekdays.value = isEveryday.value ? [] : [...allWeekdays]

  function toggleDay(day: number) {
    // A new array each time. An added day goes to the end, and save puts the days in order.
    weekdays.value = weekdays.value.includes(day) ? weekdays.value.filter(other => other !== day) : [...weekdays.value, day]
  }

  function toggleGid(id: number) {
    // Removal is checked first, so it works at the limit too. With a limit of 3 and three groups
    // selected, a fourth is refused.
    if (selectedGids.value.includes(id))
      selectedGids.value = selectedGids.value.filter(other => other !== id)
    else if (groupQuota.value && selectedGids.value.length >= groupQuota.value)
      core.toast(`当前套餐最多选 ${groupQuota.value} 个群，升级专业版可选更多`)
    else
      selectedGids.value = [...selectedGids.value, id]
  }

  function validationError(): string | undefined {
    // A disabled schedule may be saved without days or groups.
    if (!form.enabled)
      return
    if (!weekdays.value.length)
      return '请至少选择一个转播星期'
    return selectedGids.value.length ? undefined : '请至少选择一个转播群组'
  }

  const save = () => runExclusive(async () => {
    if (!isLoaded.value)
      return
    const error = validationError()
    if (error) {
      core.toast(error)
      return
    }
    // Read once, so that the feedback speaks of the `enabled` that was sent, even if the switch
    // changes during the request.
    const { start_time, interval_sec, loop_mode, loop_count, loop_interval_min, enabled } = form
    // Taken before the request, so that later edits aren't marked as saved.
    const sent = unsaved.written()
    // sort() changes its array, hence the copy of the days: [5, 1, 3] is sent as '1,3,5' and the
    // state keeps its order.
    const saved = await postBotData<SavedSchedule>('member.botcourse.scheduleSave', {
      course_id: courseId.value,
      weekdays: [...weekdays.value].sort().join(','),
      start_time,
      interval_sec: numberOrText(interval_sec),
      loop_mode,
      loop_count: numberOrText(loop_count),
      loop_interval_min: numberOrText(loop_interval_min),
      target_gids: JSON.stringify(selectedGids.value),
      enabled,
    })
    if (!saved)
      return
    unsaved.markSaved(sent)
    core.toast(buildScheduleSaveFeedback(saved, enabled), undefined, 'success')
    goBackSoon()
  })

  onLoad((query) => {
    courseId.value = toInteger(query.course_id)
    if (courseId.value)
      void init()
    else
      core.toast('参数错误', 'back')
  })

  return {
    form,
    isLoaded,
    failed,
    init,
    weekdays,
    isEveryday,
    toggleEveryday,
    toggleDay,
    groupQuota,
    groups,
    loadGroups,
    counts: computed(() => countGroupsByRole(groups.value)),
    shownGroups: computed(() => filterGroupsByRole(groups.value, filterRole.value)),
    filterRole,
    selectedGids,
    toggleGid,
    saving,
    save,
  }
}
