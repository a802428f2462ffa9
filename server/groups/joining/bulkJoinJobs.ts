import { randomUUID } from 'node:crypto'
import type { JoiningSummary } from '../../../src/pages/friend/recommend/friendRecommend.dto'
import { kinds } from '../../../src/shared/chat'
import type { Data } from '../../base/database'
import { escapeText } from '../../chat/chatHtml'
import { notify } from '../../chat/messages'
import { balanceOf } from '../../data/accounts'
import type { Group } from '../../data/groups'
import { findGroup } from '../../data/groups'
import type { Member } from '../../data/members'
import { activeMember } from '../../data/members'
import { move } from '../../money/ledger'
import { freePlaces } from '../groupLimits'
import { classifyFriends, TICKETS_PER_FRIEND } from './friends'
import { addFriends } from './joinGroup'

interface BulkJoinJob {
  uid: number
  isDone: boolean
  summary: JoiningSummary
}

/** Friends who are added together, since each batch sends a system message to the whole group. */
const BATCH_SIZE = 10
/** ms between batches */
const PAUSE = 1200
/** ms for which the result of a finished job can be asked for */
const RESULT_LIFETIME = 10 * 60_000

/** Adds many friends to a group in the background. The app polls the progress with the key that `start` returns. */
export class BulkJoinJobs {
  private readonly jobs = new Map<string, BulkJoinJob>()

  start(data: Data, me: Member, group: Group, uids: number[]): string {
    const key = randomUUID()
    const summary = { s: 0, fr: 0, p: 0, ig: 0, bl: 0, sf: 0, du: 0, fa: 0, c: 0, ms: 0, b: 0 }
    const job: BulkJoinJob = { uid: me.uid, isDone: false, summary }
    this.jobs.set(key, job)
    const begin = Date.now()
    const next = (at: number) => setTimeout(async () => {
      await joinBatch(data, me, group.id, uids.slice(at, at + BATCH_SIZE), summary)
      if (at + BATCH_SIZE < uids.length)
        return next(at + BATCH_SIZE)
      summary.ms = Date.now() - begin
      summary.b = balanceOf(data, me.uid, 'credit1') / 100
      job.isDone = true
      void data.inBackground('Notifying a member of a finished bulk join', () => notifyResult(data, me, group, summary))
      setTimeout(() => this.jobs.delete(key), RESULT_LIFETIME).unref()
    }, PAUSE)
    next(0)
    return key
  }

  find(key: string, uid: number): BulkJoinJob | undefined {
    const job = this.jobs.get(key)
    return job?.uid === uid ? job : undefined
  }
}

/** Sends the result as a notice, since the member may have left the page. */
function notifyResult(data: Data, { uid }: Member, { name }: Group, { s, ig, bl, fa, c }: JoiningSummary) {
  const results = [`成功进群 ${s} 位`, ig + bl && `跳过 ${ig + bl} 位`, fa && `失败 ${fa} 位`, c && `消耗流量券 ${c}`].filter(Boolean)
  notify(data, uid, 'task_notice', { highmode: kinds.system, message: escapeText(`「${name}」自动进群办理完成：${results.join('，')}`) })
}

/** Adds and charges for one batch in a transaction, so that nothing has to be refunded if a later batch fails. */
async function joinBatch(data: Data, me: Member, gid: number, uids: number[], summary: JoiningSummary) {
  try {
    await data.whenFree(() => {
      const group = findGroup(data, gid)
      if (!group)
        throw new Error(`Group ${gid} is gone`)
      if (!activeMember(data, me.uid))
        throw new Error(`Member ${me.uid} is gone`)
      const { free, paid, atLimit, inGroup, blocked } = classifyFriends(data, me, group, uids)
      // If the group can't take all of them, friends who can be added for free come first.
      const friends = [...free, ...paid].slice(0, Math.max(0, freePlaces(data, group)))
      const paying = Math.max(0, friends.length - free.length)
      const cost = paying * TICKETS_PER_FRIEND
      if (cost)
        move(data, { account: 'credit1', from: me.uid, cents: cost * 100, remark: `好友自动进群：${group.name}` })
      if (friends.length)
        addFriends(data, group, me, friends)
      summary.s += friends.length
      summary.fr += friends.length - paying
      summary.p += paying
      summary.ig += inGroup.length
      summary.bl += blocked.length + atLimit.length
      summary.fa += free.length + paid.length - friends.length
      summary.c += cost
    })
  }
  catch (error) {
    console.warn('Adding friends to a group failed:', error)
    summary.fa += uids.length
  }
}
