/*
 * Loads the reward state for the advertiser in the `uid` parameter, and lets the member claim the
 * reward and upload the proof. Both actions end in `submit`, which shows the reply and loads the
 * state again, so `state` holds only what the server has reported. Claiming and uploading have a
 * busy flag each and don't block one another.
 */
import { shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { shapeOf } from '@/core/shapes'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import { chooseScreenshots, uploadScreenshotsSerially } from '@/utils/media/serialUpload'
import { type AddRewardState, type OfferedReward, readReward } from './reward'

const shape = shapeOf<OfferedReward>()

/** Claims the reward for adding an advertiser on WeChat, and uploads the proof. */
export function useAddReward() {
  let target_uid = 0
  const state = shallowRef<AddRewardState>()
  const claiming = useBusy()
  const uploading = useBusy()

  async function load() {
    const reply = await core.get<ServerReply>('advertiser.addRewardState', { target_uid })
    if (core.isSuccess(reply) && isRecord(reply.redirect))
      state.value = readReward(shape.take(reply.redirect))
  }

  async function submit(action: string, fields: object, failure: string) {
    const reply = await core.post<ServerReply>(`advertiser.${action}`, { target_uid, ...fields })
    core.toast(String(reply.message || failure))
    void load()
  }

  const claim = () => claiming.runExclusive(() => submit('addRewardClaim', {}, '领取失败，请重试'))

  async function uploadProof() {
    // The screenshots are chosen before runExclusive starts, so a running upload has to be noticed
    // here, before the member picks any.
    if (uploading.busy.value || !state.value)
      return
    const chosen = await chooseScreenshots(state.value.proofs)
    if (!chosen)
      return
    await uploading.runExclusive(async () => {
      // If nothing was uploaded, `screenshot` is undefined and nothing is submitted. With a single
      // upload, `screenshot2` is sent as an empty string.
      const [screenshot, screenshot2 = ''] = await uploadScreenshotsSerially(chosen) ?? []
      if (screenshot)
        await submit('addRewardUpload', { screenshot, screenshot2 }, '提交失败，请重试')
    })
  }

  onLoad(({ uid }) => {
    target_uid = positiveInteger(uid)
    if (target_uid)
      void load()
  })

  return { state, claiming: claiming.busy, uploading: uploading.busy, claim, uploadProof }
}
