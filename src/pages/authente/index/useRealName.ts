/*
 * Runs the real-name form from loading to submission and decides whether the submitted record or
 * the form is shown. Loading fills the form from the reply; submitting validates it, takes a
 * member at risk through the face check, posts the data with the proof and loads again. `info` is
 * shared with the face check, which marks the fee as paid or owed there, so the block on iOS
 * follows it. A member at risk who leaves before a submission is accepted is signed out.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { relaunch } from '@/core/openModes'
import type { ServerReply } from '@/core/reply.dto'
import { onHide, onLoad, onPullDownRefresh, onShow, onUnload } from '@/platform/pages'
import { photoKeys, useIdentity } from '../identity/useIdentity'
import type { RealNameInfo, Requirement } from './authente.dto'
import { defaultInfo } from './realName'
import { useFaceCheck, type FaceProof } from './useFaceCheck'
import { useFee } from './useFee'

const missingPhotoTexts = { idcardz: '请上传身份证正面照', idcardf: '请上传身份证反面照', idcards: '请上传手持身份证照' }

export function useRealName() {
  const { data: info, loaded, failed, load: read } = usePageData(() => core.get<RealNameInfo>('authentication'), defaultInfo)
  const { busy, runExclusive } = useBusy()
  /** shows the form instead of the submitted data */
  const editing = ref(true)
  const color = ref<'orange' | 'limegreen'>('orange')

  // Without a list from the server no photo is required.
  const requires = computed<Requirement[]>(() => info.value.requires ?? ['realname', 'idcard'])
  const identity = useIdentity()
  const { form, photos } = identity
  const unsaved = useUnsaved(identity.filled)
  const fee = useFee()
  const faceCheck = useFaceCheck(info, fee)
  // All three conditions must hold, so a free or already paid check isn't blocked.
  const iosPaidVideoAuthBlocked = computed(() =>
    Boolean(info.value.need_video_auth) && faceCheck.owesFee() && core.isIosAppProductPaymentDisabled())
  /** the required data has been submitted */
  let mayLeave = false

  onLoad(() => {
    // In audit mode the page goes back before it requests anything.
    if (core.system.auditmode?.status) {
      void core.back()
      return
    }
    void load()
    void fee.loadAuthConfig()
  })
  onPullDownRefresh(load)
  signOutOnLeaving()

  async function load() {
    const reply = await read()
    if (reply)
      fill(reply)
  }

  // Without a record (id 0) nothing is touched and the form stays open, as `editing` starts out
  // true.
  function fill({ verify, need_video_auth, edit_realname, edit_idcard }: RealNameInfo) {
    // A reload keeps what the member is writing.
    if (!verify?.id || (need_video_auth && unsaved.isChanged()))
      return
    // A photo without an address uses its path as the address. One that the server lacks stays as
    // picked for a member at risk and is cleared for others, who see just the record.
    for (const key of photoKeys) {
      const path = verify[key]
      photos[key] = path ? { path, url: verify[`${key}_url`] || path } : need_video_auth ? photos[key] : undefined
    }
    // A member at risk gets the values meant for editing, others the ones in the record.
    form.name = (need_video_auth ? edit_realname?.trim() : verify.name) ?? ''
    form.idcard = (need_video_auth ? edit_idcard?.trim() : verify.idcard) ?? ''
    editing.value = Boolean(need_video_auth)
    // An approved record (status 1) is green only if no face check is due; otherwise the form
    // opens again in orange.
    color.value = !need_video_auth && verify.status === 1 ? 'limegreen' : 'orange'
    // What was just filled in becomes the baseline, so the next reload doesn't take it for the
    // member's own changes.
    unsaved.markSaved()
  }

  /** Name and number are always required, photos only if the server asks for them. */
  function validationError(): string | undefined {
    if (!form.name)
      return '请输入您的真实姓名'
    if (!form.idcard)
      return '请输入您的身份证号码'
    const photo = photoKeys.find(key => requires.value.includes(key) && !photos[key])
    return photo && missingPhotoTexts[photo]
  }

  const submit = () => runExclusive(async () => {
    // Comes first, so that nobody is asked to complete a form that can't be sent here.
    if (iosPaidVideoAuthBlocked.value) {
      core.guardIosProductPayment()
      return
    }
    const text = validationError()
    if (text) {
      core.toast(text)
      return
    }
    if (!info.value.need_video_auth)
      await send()
    else {
      // Without a proof nothing is posted; the face check has dealt with the member by then, and
      // the form keeps its content.
      const proof = await faceCheck.check({ name: form.name, idcard: form.idcard })
      if (proof)
        await send(proof)
    }
  })

  async function send(proof?: FaceProof) {
    const reply = await unsaved.runExclusive(() => core.post<ServerReply>('authentication/post', { ...identity.filled(), submit: 1, saveauthente: 'true', ...proof }))
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    // Set before the toast, which may redirect, and before the reload, which may report a risk
    // again. Either could otherwise end in a sign-out.
    mayLeave = true
    unsaved.markSaved()
    core.toast(String(reply.message ?? ''), reply.redirect, 'success')
    await load()
  }

  /**
   * Members who have to pass the face check can't use the app without it. Covering the page or sending the app to the
   * background doesn't count as leaving.
   */
  function signOutOnLeaving() {
    let hidden = false
    onHide(() => { hidden = true })
    onShow(() => { hidden = false })
    onUnload(() => {
      // Evaluated on leaving, so the latest reply and submission count. Without a uid there is no
      // session to end.
      if (hidden || mayLeave || !info.value.need_video_auth || !core.userinfo.uid)
        return
      core.logout()
      setTimeout(() => core.navito('auth/index', { act: 'login' }, relaunch), 100)
    })
  }

  return { info, loaded, failed, load, busy, editing, color, requires, identity, iosPaidVideoAuthBlocked, submit }
}
