/*
 * Keeps the member's wish to publish to the square apart from whether it is possible. Settings
 * that arrive later can thus change isOn without touching the choice.
 */
import { computed, reactive, type Ref } from 'vue'
import { core } from '@/core'
import type { MomentPostSettings } from './momentPost.dto'

const MAX_TAGS = 3

/** Publishing to the square as well, with a summary and topics. */
export function useSquare(settings: Ref<Pick<MomentPostSettings, 'square' | 'squareLimit' | 'summarylen'>>) {
  const choice = reactive({ on: false, summary: '', tags: [] as string[] })
  // Only being above 0 matters, so 1 serves for "no limit".
  const left = computed(() => settings.value.squareLimit ?? 1)
  // With on set and a squareLimit of 0 this is false, and doPostSquare offers the upgrade instead
  // of toggling.
  const isOn = computed(() => choice.on && settings.value.square && left.value > 0)
  const hint = computed(() => `请输入动态内容摘要${settings.value.summarylen > 0 ? `,${settings.value.summarylen}字以内` : ''}`)

  async function doPostSquare() {
    if (isOn.value || left.value > 0)
      choice.on = !choice.on
    else if (await core.confirm('您可同步到广场的额度不足，升级VIP等级可获取更多额度', '额度不足', { confirmText: '升级VIP' }))
      core.navito('member/vip')
  }

  // A chosen tag can be removed even when three are set; only a fourth is turned down.
  function doTaptag(tag: string) {
    if (choice.tags.includes(tag))
      choice.tags = choice.tags.filter(chosen => chosen !== tag)
    else if (choice.tags.length < MAX_TAGS)
      choice.tags = [...choice.tags, tag]
    else
      core.toast('最多选择三个标签')
  }

  return { choice, isOn, hint, doPostSquare, doTaptag }
}

export type Square = ReturnType<typeof useSquare>
