import { computed } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { isLuckyBag } from '@/utils/money/redpacket'
import type { RedPacketDetail } from '../redpacket.dto'

const DEFAULT_TITLE = '红包详情'

async function fetch(id: number) {
  const reply = await core.get<RedPacketDetail>('redpacket/detail', { id })
  const isUntitledBag = !core.isServerReply(reply) && isLuckyBag(reply.redpacket) && (reply.title || DEFAULT_TITLE) === DEFAULT_TITLE
  return isUntitledBag ? { ...reply, title: '福袋详情' } : reply
}

/** The details of a red packet: its sender, the viewer's share and the shares of others. */
export function useDetail() {
  const { data: detail, failed, load } = usePageData(fetch)
  const title = computed(() => detail.value?.title || DEFAULT_TITLE)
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
