/*
 * Runs the registration form: it checks the entries, finds the position if the server requires it,
 * and sends everything in one request. The entries live in the shared `state.postdata`, while the
 * profile answers stay in `useProfile` until they are sent. An error found here and a refusal by
 * the server both end up at the field that they concern.
 */
import { ref } from 'vue'
import { useChosenPicture } from '@/components/forms/ImageCrop/useChosenPicture'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { isAccountName } from '@/utils/signIn/userNames'
import type { SignInState } from '../signInState'
import type { useSubmit } from '../useSubmit'
import type { useFieldError } from './useFieldError'
import { useProfile } from './useProfile'

const INVITATION_REQUIRED = 2

/** Whether the server accepts this kind of user name for a registration. */
function isAccepted({ data, isMobile, isemail, postdata }: SignInState): boolean {
  return isMobile || isemail || ('account' in data.regMethods && isAccountName(postdata.username))
}

/** The uid in an invitation code; 0 if the code isn't a number. */
const inviterOf = (invitacode: string) => /^\d+$/.test(invitacode) ? Number(invitacode) : 0

/**
 * Returns the first error in the order of the checks, or `undefined` if there is none.
 * `showFieldError` finds the field by words in the text, so a new wording must keep them:
 * "验证码不能为空" leads to `verifycode` through "验证码".
 */
function validationError(state: SignInState): string | undefined {
  const { data, postdata } = state
  if (!postdata.username)
    return '请输入您的用户名'
  if (!isAccepted(state))
    return `用户名仅限${data.registermethod}`
  if (!postdata.password)
    return '登录密码不能为空'
  if (data.verifycode && !postdata.verifycode)
    return '验证码不能为空'
  if (!postdata.nickname)
    return '请设置一个昵称'
  // `inviterOf` gives 0 for "abc", for "0" and for an empty code, so all three count as missing.
  if (data.invitaCode === INVITATION_REQUIRED && !inviterOf(postdata.invitacode))
    return '请输入邀请码'
}

type Services = ReturnType<typeof useSubmit> & ReturnType<typeof useFieldError> & { hasConsent: () => boolean }

export function useRegistration(state: SignInState, { submit, finishWith, showFieldError, refuse, hasConsent }: Services) {
  const { postdata } = state
  const { formFields, onFormChange, answers } = useProfile(() => state.data.formFields)
  const locating = ref(false)
  // The user name alone is quickly typed again.
  useUnsaved(() => state.action === 'register' && !core.userinfo.uid && Boolean(postdata.password || postdata.verifycode || postdata.nickname || postdata.avatar))

  const { chosenPicture, choosePicture } = useChosenPicture()
  /** the cropped and uploaded picture */
  const avatarUrl = ref('')

  function ChooseCover() {
    state.authText = '需获取照片作为用户注册头像,请选择允许访问'
    return choosePicture()
  }

  // The form gets the `url` to show, while the registration sends the `path`.
  function takeAvatar({ url, path }: UploadResult) {
    avatarUrl.value = url
    postdata.avatar = path
  }

  /** Members who don't share their position can register without it. */
  async function locate() {
    state.authText = '需要获取您当前的位置信息，用于为您推荐附近的信息和服务，请选择允许访问'
    locating.value = true
    try {
      const position = await core.getpos()
      if (position)
        postdata.location = { latitude: position.lat, longitude: position.lng }
      else
        state.data.forceLocation = false
    }
    finally {
      // Has to happen before `doregister` calls itself again, since it returns at once while
      // `locating` is true.
      locating.value = false
    }
  }

  async function doregister(): Promise<void> {
    if (state.dosubmiting || locating.value || !hasConsent())
      return
    const error = validationError(state)
    if (error) {
      core.toast(error)
      showFieldError(error)
      return
    }
    if (state.data.forceLocation && postdata.location.latitude === undefined) {
      await locate()
      // `locate` has either stored a position or lifted `forceLocation`, so the second run passes
      // this condition. It repeats the other checks, as entries may have changed while the
      // position was being found.
      return doregister()
    }

    // Read only now, because `locate` replaces the `location` object.
    const { username, verifycode, password, nickname, avatar, clientid, invitacode, location } = postdata
    const { fromuid, gid } = state
    // If invitation codes are in use, the uid in the code wins over the `fromuid` of the state:
    // code "12" with `fromuid` 5 sends 12, and an empty code sends 5.
    const reply = await submit('auth/register', {
      username,
      doregister: 1,
      fromuid: (state.data.invitaCode > 0 && inviterOf(invitacode)) || fromuid,
      gid,
      verifycode,
      password,
      nickname,
      avatar,
      clientid,
      profile: answers(),
      location,
    }, refuse)
    if (reply)
      finishWith(reply)
  }

  return { formFields, onFormChange, chosenPicture, avatarUrl, ChooseCover, takeAvatar, locating, doregister }
}
