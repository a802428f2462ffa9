/*
 * Replaces the cover of a feed with a picture its owner picks. The server stores the picture's
 * path, and after success the feed shows its url without being reloaded.
 */
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showActionSheet } from '@/platform/ui'
import { pickPicture } from '@/utils/media/pickPicture'
import type { MomentFeed } from './useFeed'

/** Lets the owner of a feed change its cover picture. */
export function useCover(feed: MomentFeed) {
  // A signed-out uid of 0 would equal the member uid of an empty feed, hence the check above 0.
  const isOwn = () => core.userinfo.uid > 0 && feed.data.member.uid === core.userinfo.uid

  async function doChangeBg(question: string) {
    if (!isOwn() || await showActionSheet([question]) !== 0)
      return
    const picture = await pickPicture('album')
    if (!picture)
      return
    const { path, url } = picture
    const reply = await core.post<ServerReply>('member/setting', { setkey: 'albumbgurl', setvalue: path, savespset: 'true' })
    const isSaved = reply.type === 'success'
    if (isSaved)
      feed.showCover(url)
    core.toast(isSaved ? '更换成功' : String(reply.message ?? ''), isSaved ? undefined : reply.redirect, reply.type)
  }

  return { isOwn, doChangeBg }
}
