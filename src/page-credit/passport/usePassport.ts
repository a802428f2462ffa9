/*
 * Collects digits from an on-screen keyboard and turns each full entry into one step: check the
 * current password, keep the first entry of a new one, or compare the second with it. `press`
 * gathers digits and hands a full list to `accept`, which picks the step from `verifyPassword` and
 * `payPassword`. A matching second entry is not sent by itself; it stays in `numberList` until
 * `save` is called. `remember` and `forget` are the two ways past the 'confirm' step, and requests
 * that change or check something go through `submit`.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, usePage } from '@/platform/pages'
import { PAY_PASSWORD_LENGTH, payPasswordError } from '@/shared/payPassword'
import type { PayPassportState } from './passport.dto'
import { leaveWithoutVerification, useIdentityCode } from './useIdentityCode'

interface Keys {
  open: () => void
  close: () => void
}

/** ms before the keyboard opens again */
const REOPEN_DELAY = 500

/** Sets the pay password. A member who has one enters it first, or a verification code instead. */
export function usePassport(keys: () => Keys | null) {
  const { data: state, failed, load: read } = usePageData(() => core.get<PayPassportState>('credit/payPassport'))
  // 'confirm' lets the member choose between the current password and a code, and '' stands while
  // a code is being requested.
  const curStep = ref<'passport' | 'confirm' | 'verify' | ''>('passport')
  /** The member is entering the current password. */
  const verifyPassword = ref(false)
  const numberList = ref<number[]>([])
  /** the first entry of the new password */
  const payPassword = ref('')
  const { busy, runExclusive } = useBusy()
  // The test for '' matters: before any input, the joined empty list would equal the empty first
  // entry.
  const canSubmit = computed(() => payPassword.value !== '' && numberList.value.join('') === payPassword.value)
  const reopening = useDelay(() => keys()?.open(), REOPEN_DELAY)
  const { isOnTop } = usePage()

  const identity = useIdentityCode(() => {
    curStep.value = 'verify'
    numberList.value = []
  })

  const masked = (digits: string) => core.desensitize(digits, String(core.userinfo.uid))

  /** Sends one request at a time. Returns the reply only when it is a success. */
  const submit = (fields: Record<string, unknown>) => runExclusive(async () => {
    const reply = await core.post<ServerReply>('credit/payPassport', fields, { mask: true })
    // Another page is open by now; the reply doesn't concern it.
    if (!isOnTop())
      return
    if (core.isSuccess(reply))
      return reply
    // The caller gets undefined here, so it stops without having to tell a refusal from a hidden
    // page.
    core.report(reply)
  })

  async function load() {
    if (!core.userinfo.uid) {
      core.toast('请先登录', 'login')
      return
    }
    const reply = await read()
    if (reply?.payPassport)
      curStep.value = 'confirm'
    else if (reply)
      reopening.restart()
  }
  onLoad(load)

  // Digits beyond a full entry are ignored. That also blocks typing while `checkCurrent` waits for
  // its reply, because the list stays full until then.
  function press(digit: number) {
    if (numberList.value.length >= PAY_PASSWORD_LENGTH)
      return
    numberList.value = [...numberList.value, digit]
    if (numberList.value.length === PAY_PASSWORD_LENGTH) {
      keys()?.close()
      void accept(numberList.value.join(''))
    }
  }

  const remove = () => { numberList.value = numberList.value.slice(0, -1) }

  // A second entry that matches needs no branch: `canSubmit` has become true and the list must
  // stay as it is for `save`.
  async function accept(digits: string) {
    if (verifyPassword.value)
      await checkCurrent(digits)
    else if (!payPassword.value)
      takeFirst(digits)
    else if (!canSubmit.value)
      startOver()
  }

  async function checkCurrent(digits: string) {
    try {
      if (!await submit({ password: masked(digits), verifyPassport: '1' }))
        return
      verifyPassword.value = false
      reopening.restart()
    }
    finally {
      // Runs after success, refusal and exception alike; a list left full would make `press`
      // ignore further digits.
      numberList.value = []
    }
  }

  function takeFirst(digits: string) {
    // Must be emptied before the first entry is stored, or the list would equal `payPassword` and
    // `canSubmit` would be true after a single entry.
    numberList.value = []
    const error = payPasswordError(digits)
    if (error) {
      core.toast(error)
      return
    }
    payPassword.value = digits
    core.toast('请再次输入', undefined, 'success')
    reopening.restart()
  }

  function startOver() {
    core.toast('两次输入的密码不一致')
    payPassword.value = ''
    numberList.value = []
    reopening.restart()
  }

  async function save() {
    if (!canSubmit.value)
      return
    const reply = await submit({ password: masked(payPassword.value), setPayPasspost: '1' })
    if (reply)
      core.toast(String(reply.message ?? ''), 'back', 'success')
  }

  function remember() {
    verifyPassword.value = true
    curStep.value = 'passport'
    keys()?.open()
  }

  async function forget() {
    // The empty step also marks the outcome: the callback given to `useIdentityCode` sets
    // 'verify', and the `||=` below then leaves it alone.
    curStep.value = ''
    if (!state.value?.verifyCode) {
      leaveWithoutVerification()
      return
    }
    try {
      await identity.request()
    }
    finally {
      // If no code was sent, the member chooses again.
      curStep.value ||= 'confirm'
    }
  }

  async function checkCode() {
    const { code, type } = identity.sent
    if (!await submit({ code, codeType: type, verifyCode: '1' }))
      return
    // An accepted code replaces the current password, so `verifyPassword` is cleared and the next
    // full entry is taken as a new one.
    curStep.value = 'passport'
    verifyPassword.value = false
    identity.show.value = false
    keys()?.open()
  }

  return { state, failed, load, curStep, verifyPassword, numberList, payPassword, canSubmit, busy, press, remove, save, remember, forget, identity, checkCode }
}
