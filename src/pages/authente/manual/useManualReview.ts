/*
 * Runs the form for a review by an administrator. The chosen region decides which photos are
 * required, how they are named in errors and whether the identity form may recognise a card.
 * Submitting validates, posts the form with the region and leaves the page once the server
 * accepts.
 */
import { computed, ref } from 'vue'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { photoKeys, useIdentity } from '../identity/useIdentity'
import { mainland, regions } from './reviewRegions'

/** ms for which the member can read the reply before the page closes */
const CLOSE_DELAY = 800

export function useManualReview() {
  const regionIndex = ref(0)
  // An index outside the list falls back to the mainland.
  const region = computed(() => regions[regionIndex.value] ?? mainland)
  const identity = useIdentity({ recognises: () => region.value === mainland })
  const { form, photos } = identity
  const unsaved = useUnsaved(identity.filled)
  const { busy: submitting, runExclusive } = unsaved
  const goBackSoon = useDelayedBack(CLOSE_DELAY)

  function onRegionChange(index: number) {
    regionIndex.value = index
    // Drops photos that the new region has no field for, or they would be sent unseen. Changing to
    // the passport, for example, removes idcardf and keeps idcardz and idcards.
    photoKeys.filter(key => !region.value.photos.some(({ name }) => name === key)).forEach(key => identity.setPhoto(key, undefined))
  }

  function validationError(): string | undefined {
    if (!form.name)
      return '请输入您的真实姓名'
    if (!form.idcard)
      return '请输入您的证件号码'
    // The title comes from the region, so a missing idcardz reads 请上传护照资料页 for a passport and
    // 请上传身份证正面照 for a card.
    const photo = region.value.photos.find(({ name }) => !photos[name])
    return photo && `请上传${photo.title}`
  }

  const submit = () => runExclusive(async () => {
    const text = validationError()
    if (text) {
      core.toast(text)
      return
    }
    const reply = await core.post<ServerReply>('authentication/manual', { ...identity.filled(), region: region.value.value, saveauthente: 'true' })
    if (core.isSuccess(reply))
      leave(String(reply.message ?? ''), reply.redirect)
    else
      core.report(reply)
  })

  /** Opens the page that the server names, or else goes back. Never both: closing the page below may sign the member out. */
  function leave(message: string, redirect?: string) {
    // Has to precede the toast and the way back, since the form would otherwise still count as
    // unsaved while the page closes.
    unsaved.markSaved()
    core.toast(message, redirect, 'success')
    if (!redirect)
      goBackSoon()
  }

  return { regionIndex, region, identity, submitting, onRegionChange, submit }
}
