/*
 * Prepares the operator's own page around the record from `useOwnRecord`, which is loaded on each
 * show and pull-down. Grade, tag, id and reward are derived from that record. `opened` names the
 * one panel that is open; saving the résumé or sending an invitation closes it only after the
 * server has accepted the request.
 */
import { computed, reactive, ref } from 'vue'
import { core } from '@/core'
import { copyText } from '@/platform/device'
import { onPullDownRefresh, onShow } from '@/platform/pages'
import { kinds } from '@/shared/chat'
import { applyStates } from '@/shared/operators'
import { toInteger } from '@/shared/values'
import { decimals } from '@/utils/texts/numberText'
import type { FoundUser } from '../operator.dto'
import { useOperatorWrite } from '../operatorRequests'
import { resumeSections } from '../profile'
import { gradeOf, useOwnRecord } from '../useOwnRecord'

/**
 * A state without an entry here gets no tag.
 */
const tags: Record<number, { text: string, color: string }> = {
  [applyStates.waiting]: { text: '审核中', color: 'orange' },
  [applyStates.refused]: { text: '已驳回', color: 'red' },
  [applyStates.revoked]: { text: '已吊销', color: 'grey' },
}

/** The operator's own page: résumé, certificate and invitations. */
export function useOperatorCentre() {
  const { data, loaded, missing, load, isCertified } = useOwnRecord()
  // Two separate writers, so that saving and inviting each have their own busy state.
  const saving = useOperatorWrite()
  const inviting = useOperatorWrite()
  const opened = ref<'rules' | 'resume' | 'invite'>()
  const resume = reactive({ resume_basic: '', resume_experience: '', resume_teaching: '', resume_philosophy: '' })

  const grade = computed(() => gradeOf(data.value.grade))
  const tag = computed(() => tags[data.value.apply_status])
  // The first positive id wins: an `operator_uid` of 0 and a `uid` of 12 give 12. If neither is
  // positive, the result is '--', which `copyOperatorId` checks for.
  const operatorId = computed(() => [data.value.operator_uid, core.userinfo.uid].map(toInteger).find(uid => uid > 0) ?? '--')
  const reward = computed(() => {
    const amount = Number(grade.value.cardpool_reward_yuan)
    // Zero, negative and non-numeric amounts become '0'; 12 stays '12', and 12.5 is formatted with
    // two places.
    const text = !(amount > 0) || !Number.isFinite(amount) ? '0' : Number.isInteger(amount) ? String(amount) : decimals(amount, 2)
    return Number(grade.value.reward_type) === 1 ? `${text} 福袋 / 人` : `¥${text} / 人`
  })

  function editResume() {
    // Edits happen in a copy, so closing the panel without saving leaves the record as it was.
    resumeSections.forEach(({ key }) => resume[key] = data.value[key] ?? '')
    opened.value = 'resume'
  }

  async function saveResume() {
    const texts = Object.fromEntries(resumeSections.map(({ key }) => [key, resume[key].trim()]))
    // One filled section is enough; the blank ones are sent as empty texts.
    if (!Object.values(texts).some(Boolean))
      return core.toast('请至少填写一个简历板块')
    if (!await saving.send('operator.updateResume', texts, '已更新'))
      return
    // Shows the new texts at once; the reload then brings the server's record.
    data.value = { ...data.value, ...texts }
    opened.value = undefined
    await load()
  }

  async function invite({ uid }: FoundUser) {
    const target_uid = toInteger(uid)
    // An id that isn't positive sends nothing and leaves the panel open, as a failed request does.
    if (target_uid > 0 && await inviting.send('operator.invite', { target_uid }, '邀请已发送', { icon: 'success', card: { uid: target_uid, kind: kinds.operatorInvite } }))
      opened.value = undefined
  }

  async function copyOperatorId() {
    if (operatorId.value === '--')
      return core.toast('运营师ID 尚未生成')
    try {
      await copyText(String(operatorId.value))
      core.toast(`已复制运营师ID: ${operatorId.value}`)
    }
    catch {
      core.toast('复制失败，请手动记录')
    }
  }

  const openCertificate = () => isCertified.value ? core.navito('operator/certificate') : core.toast('您当前不是持证运营师')

  onShow(load)
  onPullDownRefresh(load)

  return { data, loaded, missing, load, grade, tag, operatorId, reward, opened, resume, editResume, saveResume, saving: saving.busy, invite, inviting: inviting.busy, copyOperatorId, openCertificate }
}
