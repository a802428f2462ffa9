import { computed } from 'vue'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { isLuckyBag } from '@/utils/money/redpacket'
import { usePageData } from '@/composables/usePageData'
import type { RedPacketDetail } from '../redpacket.dto'

const usualTitle = '红包详情'

async function fetch(id: number) {
  const reply = await core.get<RedPacketDetail>('redpacket/detail', { id })
  const isUntitledBag = !core.isServerReply(reply) && isLuckyBag(reply.redpacket) && reply.title === usualTitle
  return isUntitledBag ? { ...reply, title: '福袋详情' } : reply
}

/** One red packet: who sent it, what the viewer got, and who got the rest. */
export function useDetail() {
  const { data: detail, failed, load } = usePageData(fetch)
  const title = computed(() => detail.value?.title ?? usualTitle)
  let id = 0

  onLoad((query) => {
    id = Number(query.id)
    if (id > 0)
      void load(id)
    else
      core.toast('无效的红包信息', 'back')
  })

  return { detail, title, failed, load: () => load(id) }
}
