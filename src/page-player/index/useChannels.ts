/*
 * Holds the channel tabs, starting from a built-in one until the server's set arrives, and passes
 * the chosen channel's address to `openChannel`.
 */
import { shallowRef } from 'vue'
import { core } from '@/core'
import type { VideoChannelSet } from '../player.dto'

const builtIn: VideoChannelSet = {
  appPush: { state: 0, url: '' },
  curKey: 0,
  navs: [{ id: 67, name: '推荐', cid: 'mvideo', type: 'system', extra: '', platform: '', url: 'mvideo:hots', status: 1, active: 1 }],
}

export function useChannels(openChannel: (key: string) => Promise<void>) {
  const pageSet = shallowRef(builtIn)

  async function loadChannels() {
    const reply = await core.cachecloud<VideoChannelSet>('mvideo.navs', true)
    if (reply?.appPush)
      pageSet.value = reply
  }

  function doNavs(curKey: number) {
    const channel = pageSet.value.navs[curKey]
    if (!channel || channel.active)
      return
    if (channel.type !== 'system') {
      core.navito(channel.url)
      return
    }
    // `pageSet` is a shallow ref, so changing a tab in place would not update the view; the tabs
    // and the set are copied instead.
    const navs = pageSet.value.navs.map((nav, index) => ({ ...nav, active: index === curKey ? 1 : 0 } as const))
    pageSet.value = { ...pageSet.value, curKey, navs }
    void openChannel(channel.url)
  }

  return { pageSet, loadChannels, doNavs }
}
