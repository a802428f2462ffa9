import { computed, ref } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { PAY_PASSWORD_LENGTH, payPasswordFault } from '@/shared/payPassword'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import type { PayPassportState } from './passport.dto'
import { leaveWithoutWay, useIdentityCode } from './useIdentityCode'

interface Keys {
  open: () => void
  close: () => void
}

const REOPEN_MILLISECONDS = 500

/** Sets a pay password. Who has one proves it, or takes a code, before choosing another. */
export function usePassport(keys: () => Keys | null) {
  const { data: state, failed, load: read } = usePageData(() => core.get<PayPassportState>('credit/payPassport'))
  const curStep = ref<'passport' | 'confirm' | 'verify' | ''>('passport')
  /** The digits are those of the present password. */
  const verifyPassword = ref(false)
  const numberList = ref<number[]>([])
  /** the first entry of the new one */
  const payPassword = ref('')
  const { busy, alone } = useBusy()
  const canSubmit = computed(() => payPassword.value !== '' && numberList.value.join('') === payPassword.value)
  const reopening = useDelay(() => keys()?.open(), REOPEN_MILLISECONDS)
  const { isOnTop } = usePage()

  const identity = useIdentityCode(() => {
    curStep.value = 'verify'
    numberList.value = []
  })

  const masked = (digits: string) => core.desensitize(digits, String(core.userinfo.uid))

  /** One request at a time; gives the reply if it is a success. */
  const submit = (fields: Record<string, unknown>) => alone(async () => {
    const reply = await core.post('credit/payPassport', fields, { mask: true })
    // A late answer has nothing to do with the page that shows now.
    if (!isOnTop())
      return
    if (core.isSuccess(reply))
      return reply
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

  function press(digit: number) {
    if (numberList.value.length >= PAY_PASSWORD_LENGTH)
      return
    numberList.value = [...numberList.value, digit]
    if (numberList.value.length === PAY_PASSWORD_LENGTH) {
      keys()?.close()
      void take(numberList.value.join(''))
    }
  }

  const remove = () => { numberList.value = numberList.value.slice(0, -1) }

  async function take(digits: string) {
    if (verifyPassword.value)
      await checkPresent(digits)
    else if (!payPassword.value)
      takeFirst(digits)
    else if (!canSubmit.value)
      startOver()
  }

  async function checkPresent(digits: string) {
    try {
      if (!await submit({ password: masked(digits), verifyPassport: '1' }))
        return
      verifyPassword.value = false
      reopening.restart()
    }
    finally {
      numberList.value = []
    }
  }

  function takeFirst(digits: string) {
    numberList.value = []
    const fault = payPasswordFault(digits)
    if (fault) {
      core.toast(fault)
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
    curStep.value = ''
    if (!state.value?.verifyCode) {
      leaveWithoutWay()
      return
    }
    try {
      await identity.request()
    }
    finally {
      // Without a code on its way, the member chooses again.
      curStep.value ||= 'confirm'
    }
  }

  async function checkCode() {
    const { code, type } = identity.sent
    if (!await submit({ code, codeType: type, verifyCode: '1' }))
      return
    curStep.value = 'passport'
    verifyPassword.value = false
    identity.show.value = false
    keys()?.open()
  }

  return { state, failed, load, curStep, verifyPassword, numberList, payPassword, canSubmit, busy, press, remove, save, remember, forget, identity, checkCode }
}
