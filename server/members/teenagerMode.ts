import type { Data } from '../base/database'
import type { Call } from '../routing'
import { hashPassword, isPassword } from '../base/passwords'
import { changeSettings, settingsOf, teenagerPasswords } from '../data/members'
import { Refusal } from '../routing'
import { Guesses } from '../signIn/guesses'

const isOn = (data: Data, uid: number) => settingsOf(data, uid).teenager === 1

/** The password, which is independent of the member's other ones, is needed to leave the mode again. */
export async function startTeenagerMode(data: Data, uid: number, password: string) {
  if (isOn(data, uid))
    throw new Refusal('青少年模式已开启')
  const hash = await hashPassword(password)
  await data.whenFree(() => {
    data.remove(teenagerPasswords, { uid })
    data.add(teenagerPasswords, { uid, hash })
    changeSettings(data, uid, { teenager: 1 })
  })
}

export async function endTeenagerMode({ data, use, address }: Call, uid: number, password: string) {
  if (!isOn(data, uid))
    return
  const succeed = use(Guesses).begin(`teenager ${uid}`, address)
  if (!await isPassword(password, data.find(teenagerPasswords, { uid })?.hash ?? ''))
    throw new Refusal('独立密码不正确')
  succeed()
  await data.whenFree(() => changeSettings(data, uid, { teenager: 0 }))
}
