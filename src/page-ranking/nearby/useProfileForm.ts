/*
 * Turns the nearby profile into editable fields and back. Pictures are held as pairs of stored
 * path and address: the paths are posted, while the addresses go back to the page through `saved`,
 * so it can show the new pictures without another read.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { Picture } from '@/core/uploads'
import type { NearbyPage, NearbyProfile } from './nearby.dto'

/** The message for the first empty field. */
export function validationError({ cover, nickname, occupation, birthday, weight, height }: NearbyProfile): string | undefined {
  // The order decides which message appears first. Zero counts as empty, as it stands for a value
  // not given.
  const checks: [unknown, string][] = [
    [cover, '请上传您的展示图'],
    [nickname, '昵称不能为空'],
    [occupation, '职业不能为空'],
    [birthday, '请选择您的出生日期'],
    [weight, '请填写您的体重'],
    [height, '请填写您的身高'],
  ]
  return checks.find(([value]) => !value)?.[1]
}

/** Edits a copy, so leaving without saving changes nothing. `saved` gets the changed fields of the page. */
export function useProfileForm({ profile: kept, nearinfo }: NearbyPage, saved: (changes: Pick<NearbyPage, 'profile' | 'nearinfo'>) => void) {
  // A gender not given starts as 1, and a height or weight of 0 as an empty field.
  const profile = ref({ ...kept, gender: kept.gender === 2 ? 2 : 1, height: String(kept.height || ''), weight: String(kept.weight || '') })
  const cover = ref<Picture>({ path: kept.cover, url: nearinfo.cover })
  const pics = ref<Picture[]>(kept.pics.map((path, index) => ({ path, url: nearinfo.pics[index] ?? '' })))
  const { busy, runExclusive } = useBusy()

  const birthdate = computed({
    get: () => {
      const { birthyear, birthmonth, birthday } = profile.value
      return birthday ? `${birthyear}-${birthmonth}-${birthday}` : ''
    },
    set: (date) => {
      // "1990-5-3" becomes 1990, 5 and 3. An empty date gives three zeros, which the check on
      // saving refuses.
      const [birthyear = 0, birthmonth = 0, birthday = 0] = date.split('-').map(Number)
      Object.assign(profile.value, { birthyear, birthmonth, birthday })
    },
  })

  async function save() {
    const { height, weight, nickname, occupation, ...rest } = profile.value
    const filled: NearbyProfile = {
      ...rest,
      nickname: nickname.trim(),
      occupation: occupation.trim(),
      height: Number(height) || 0,
      weight: Number(weight) || 0,
      cover: cover.value.path,
      pics: pics.value.map(({ path }) => path),
    }
    // Checks the trimmed copy, so a nickname of spaces counts as empty.
    const error = validationError(filled)
    if (error) {
      core.toast(error)
      return
    }
    await runExclusive(async () => {
      // Taken together with the posted paths, before the wait, so later picture changes can't mix
      // into the result.
      const shown = { cover: cover.value.url, pics: pics.value.map(({ url }) => url) }
      const reply = await core.post<ServerReply>('ranking/nearby', { saveprofile: 'true', profile: filled })
      if (core.isSuccess(reply))
        saved({ profile: filled, nearinfo: { ...nearinfo, ...shown } })
      else
        core.report(reply)
    })
  }

  return { profile, cover, pics, birthdate, busy, save }
}
