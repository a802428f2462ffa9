/*
 * Matches the stored category, tags and industry of a group with the options offered for them. The
 * choices live in `postdata`, tags as a comma-separated text, and the computed values and refs
 * here are what the page shows. Options load as soon as the composable is set up, first from the
 * cache and then from the server, and the watches reconcile them with the group whenever either
 * arrives.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { GroupSettings } from '@/core/groups/groups.dto'
import { storage } from '@/platform/storage'
import { isRecord } from '@/shared/values'
import { type Choice, chooseIndustry, chosenTags, findCategory, type IndustryNode, matchIndustry, readChoices, readIndustries, readTags } from './choices'

/**
 * `chosenTags` also cuts off after three, so raising this number alone would let a fourth tag be
 * tapped and then dropped.
 */
const MAX_TAGS = 3
const INDUSTRY_CACHE_KEY = 'industry_tags_cache'

/** The group's category, tags and industry, with their options. */
export function useTopics(postdata: GroupSettings, isLoaded: () => boolean) {
  const categoryList = shallowRef<Choice[]>([])
  const tagOptions = ref<string[]>([])
  const industryTree = shallowRef<IndustryNode[]>([])
  const curLevel1Index = ref(-1)
  const industryText = ref('')

  const category = computed(() => findCategory(categoryList.value, postdata.category))
  const tags = computed(() => chosenTags(postdata.tags))
  // Existing options keep their order, new ones follow, and duplicates vanish.
  const addOptions = (added: string[]) => tagOptions.value = [...new Set([...tagOptions.value, ...added])]

  // The group and the options may load in either order.
  watch([isLoaded, industryTree], () => {
    // Without a tree no industry can be looked up, so the stored value is left alone until there
    // is one.
    if (!industryTree.value.length)
      return
    const { branch, industry, text } = matchIndustry(industryTree.value, postdata.industry)
    Object.assign(postdata, { industry })
    curLevel1Index.value = branch
    industryText.value = text
  })
  // Replaces a category stored by name with its id: 运动 becomes 2 if the list has it under 2. An
  // unmatched value stays as it is.
  watch([isLoaded, categoryList], () => postdata.category = category.value?.id ?? postdata.category)
  watch(isLoaded, () => addOptions(tags.value))

  async function loadIndustryData() {
    // The cached tree serves until the reply comes, and remains if the request fails or brings no
    // industries.
    industryTree.value = readIndustries(storage.get<{ list: unknown }>(INDUSTRY_CACHE_KEY)?.list)
    const reply = await core.get<Record<string, unknown>>('group/categorydata', { category_type: 'group' }, { quiet: true }).catch(() => undefined)
    if (!isRecord(reply))
      return
    const { groupCategory, groupTags, tags: otherTags, tagOptions: options, industryTags } = reply
    categoryList.value = readChoices(groupCategory)
    // The group's own tags are added too, since the watch on `isLoaded` doesn't fire for a group
    // loaded before setup.
    addOptions([...readTags(groupTags ?? otherTags ?? options), ...tags.value])
    if (!Array.isArray(industryTags) || !industryTags.length)
      return
    storage.set(INDUSTRY_CACHE_KEY, { list: industryTags, ts: Date.now() })
    industryTree.value = readIndustries(industryTags)
  }
  // Must come after the watches: it sets the cached tree synchronously, and a watch registered
  // later would miss that change.
  void loadIndustryData()

  function pickIndustry({ id }: Choice) {
    // The open branch is searched first, which decides between branches that contain the same id.
    const { branch, industry, text } = chooseIndustry(industryTree.value, id, curLevel1Index.value)
    postdata.industry = industry
    curLevel1Index.value = branch
    industryText.value = text
  }

  function toggleGroupTag(tag: string) {
    const isChosen = tags.value.includes(tag)
    if (!isChosen && tags.value.length >= MAX_TAGS)
      core.toast(`最多只能选择${MAX_TAGS}个标签`)
    else
      postdata.tags = (isChosen ? tags.value.filter(other => other !== tag) : [...tags.value, tag]).join()
  }

  async function delTag(tag: string) {
    if (!await core.confirm('确定要删除这个标签吗？', '提示'))
      return
    tagOptions.value = tagOptions.value.filter(other => other !== tag)
    postdata.tags = tags.value.filter(other => other !== tag).join()
  }

  /** False when the text is empty; the sheet stays open then. */
  function confirmAddTag(text: string): boolean {
    const tag = text.trim()
    if (!tag) {
      core.toast('请输入标签名称')
      return false
    }
    if (tagOptions.value.includes(tag)) {
      core.toast('该标签已存在')
      // Nothing is added or chosen, but the sheet may close.
      return true
    }
    addOptions([tag])
    // Chooses the new tag. If three are chosen already, a toast appears and the tag remains only
    // as an option.
    toggleGroupTag(tag)
    return true
  }

  return { categoryList, category, tagOptions, tags, industryTree, curLevel1Index, industryText, pickIndustry, toggleGroupTag, delTag, confirmAddTag }
}

export type Topics = ReturnType<typeof useTopics>
