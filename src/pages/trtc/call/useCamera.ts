import { ref } from 'vue'
import { core } from '@/core'
import { callManager } from './callManager'
import { captureProblem } from './captureProblem'

/** The camera of this member in a video call. */
export function useCamera() {
  const { state } = callManager
  /** the front camera is active, whose picture is mirrored */
  const isFront = ref(true)

  async function change(work: () => Promise<unknown> | undefined) {
    try {
      await work()
    }
    catch (error) {
      core.toast(await captureProblem(error, 'video'))
    }
  }

  async function SwitchCamera() {
    if (!state.client.camera && !state.joined)
      core.toast('视频尚未接通')
    else
      await change(() => callManager.setCamera(!state.client.camera))
  }

  async function RotateCamera() {
    if (!state.client.camera)
      return core.toast('请先打开摄像头')
    isFront.value = !isFront.value
    await change(callManager.switchCamera)
  }

  return { isFront, SwitchCamera, RotateCamera }
}
