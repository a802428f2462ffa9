/*
 * Holds the targeting filters of a package and turns them into picker rows. `rows` derives each
 * row's text, items and selected index from `filters`; a pick goes through `choose`, which
 * translates the index into field values with `chosen` and merges them by `change`. When the page
 * loads, the account supplies the crowd categories and possibly a saved choice. Each time it is
 * shown, the friend labels are fetched anew and a chosen label that is gone is cleared.
 */
import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { noFilters } from './packages'

interface Choice {
  id: number
  name: string
}

/** The fields of "member/account" about the member's crowd category. */
interface Crowds {
  crowd_categories: Choice[]
  crowd_category_id: number
  crowd_category_name: string
}

const anyChoice: Choice = { id: 0, name: '不限' }
const genders = ['不限', '男', '女']
const ages = ['不限', '0-20', '20-40', '40-60', '60-99']

/**
 * Entries without a positive id or a name are dropped, so `anyChoice` stays the only crowd row
 * with id 0, the value that `rows` treats as not set.
 */
const named = (choices: Choice[]) => choices.filter(({ id, name }) => id > 0 && name)

/**
 * An id missing from the list gives -1 in findIndex, which becomes 0, so the picker starts at its
 * first row.
 */
const indexById = (choices: Choice[], chosenId: number) => Math.max(0, choices.findIndex(({ id }) => id === chosenId))

/** The targeting of a package's new contacts. The choice is kept for the next purchase. */
export function useTargeting() {
  const filters = ref(noFilters())
  const crowdCategories = shallowRef([anyChoice])
  const friendLabels = shallowRef<Choice[]>([])

  const rows = computed(() => {
    const { crowd_category_id, crowd_category_name, gender, birthyear, friend_label_id, friend_label_name } = filters.value
    return {
      crowd: { title: '归属人群', text: crowd_category_name || '请选择', isSet: crowd_category_id > 0, items: crowdCategories.value.map(({ name }) => name), index: indexById(crowdCategories.value, crowd_category_id) },
      gender: { title: '性别', text: genders[gender]!, isSet: gender > 0, items: genders, index: gender },
      age: { title: '年龄段', text: birthyear || '请选择年龄段', isSet: birthyear !== '', items: ages, index: Math.max(0, ages.indexOf(birthyear)) },
      label: { title: '好友标签', text: friend_label_name || '请选择', isSet: friend_label_id > 0, items: friendLabels.value.map(({ name }) => name), index: indexById(friendLabels.value, friend_label_id) },
    }
  })

  const change = (changes: Partial<ReturnType<typeof noFilters>>) => filters.value = { ...filters.value, ...changes }

  const chosen = {
    crowd: (index: number) => ({ crowd_category_id: crowdCategories.value[index]?.id ?? 0, crowd_category_name: crowdCategories.value[index]?.name ?? '' }),
    gender: (index: number) => ({ gender: index }),
    // Index 0 is stored as '' instead of its label. Index 2 gives '20-40', while '' is not in
    // `ages`, so `rows` turns its -1 back into index 0.
    age: (index: number) => ({ birthyear: index ? ages[index] ?? '' : '' }),
    label: (index: number) => ({ friend_label_id: friendLabels.value[index]?.id ?? 0, friend_label_name: friendLabels.value[index]?.name ?? '' }),
  }
  const choose = (row: keyof typeof chosen, index: number) => change(chosen[row](index))

  async function loadCrowdCategories() {
    const account = await core.get<Crowds | ServerReply | null>('member/account')
    if (!account || core.isServerReply(account))
      return
    const { crowd_categories, crowd_category_id, crowd_category_name } = account
    crowdCategories.value = [anyChoice, ...named(crowd_categories)]
    if (crowd_category_id > 0)
      change({ crowd_category_id, crowd_category_name })
  }

  /** Runs whenever the page is shown, because labels are created and deleted on other pages. */
  async function loadFriendLabels() {
    const reply = await core.get<{ labels: Choice[] } | ServerReply | null>('friendlabel/main')
    if (!reply || core.isServerReply(reply))
      return
    friendLabels.value = named(reply.labels)
    // Reached only with a usable reply, so a refused request leaves the chosen label alone.
    if (!friendLabels.value.some(({ id }) => id === filters.value.friend_label_id))
      change({ friend_label_id: 0, friend_label_name: '' })
  }

  onLoad(loadCrowdCategories)
  onShow(loadFriendLabels)

  return { filters, rows, change, choose, reset: () => filters.value = noFilters() }
}

export type Targeting = ReturnType<typeof useTargeting>
export type TargetingRow = keyof Targeting['rows']['value']
