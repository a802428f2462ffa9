/*
 * Holds one place, which ChoosePosition fills from the platform's picker and position() turns into
 * the field sent with a post. Editing a short video writes its saved place into the same ref.
 */
import { type Ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { Place as ChosenPlace } from '@/platform/location'
import { useRootStore } from '@/store/root'

/** The place that the member adds to the moment. */
export function usePlace(authorizeText: Ref<string>) {
  const store = useRootStore()
  const place = shallowRef<ChosenPlace>()

  async function ChoosePosition() {
    const question = '需要打开定位权限才能获取当前位置信息发表动态，请授予应用获取定位权限'
    if (store.permissions.location !== 'authorized' && !await core.confirm(question, '获取位置权限'))
      return
    authorizeText.value = '需要您的位置信息发表动态，请选择允许访问'
    try {
      // A picker that returns nothing leaves the earlier place standing, and so does one that
      // throws.
      place.value = await core.chooseLocation() ?? place.value
    }
    catch (error) {
      console.error('Choosing a place failed:', error)
      core.toast('位置信息获取失败')
    }
  }

  return {
    place,
    ChoosePosition,
    /** in the form that the server expects */
    position: () => place.value ? { ...place.value, status: 1 } : { status: 0 },
  }
}

export type Place = ReturnType<typeof usePlace>
