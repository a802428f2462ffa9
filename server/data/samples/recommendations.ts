/*
 * Fills the card pool and the recommendation tasks between sample members. Member 1 takes part in
 * most tasks, as the one who acts or as the target, and tasks in several states are covered. Times
 * are counted back from now, so the samples stay recent.
 */
import { taskStates } from '../../../src/shared/recommendationTasks'
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { type Recommendation, TASK_SECONDS } from '../recommendations'
import { cardPool, recommendations } from '../recommendations'
import { neighbours } from './neighbours'

/** Members who can sign in come last, since the latest entries are recommended first. */
const samplePool = () => [...neighbours.map(({ uid }) => uid), 7, 6, 5, 2]
  .map((uid, index) => ({ uid, views: index * 37 % 90, addtime: now() - (40 - index) * DAY }))

function sampleRecommendations() {
  // `done` is spread last and so can set the status and its times. Inside this helper hoursAgo is
  // the age of the task in hours; below it is a function that returns a time.
  const task = (id: number, uid: number, target: number, type: number, hoursAgo: number, done: Partial<Recommendation> = {}) => {
    const addtime = now() - hoursAgo * 3600
    return { id, uid, target, type, addtime, deadline: addtime + TASK_SECONDS, ...done }
  }
  const { submitted, confirmed, disputed } = taskStates
  const hoursAgo = (hours: number) => now() - hours * 3600
  // A submission needs a smaller number of hours than its task, or it would precede it. For
  // neighbour 3 the task is 20 + 27 = 47 hours old and was submitted 37 hours ago. The ids from
  // 100 and from 200 stay apart while there are at most 100 neighbours.
  return [
    task(1, 4, 1, 1, 30, { status: submitted, rewarded: true, submitted: hoursAgo(26) }),
    task(2, 1, 5, 1, 5),
    task(3, 1, 6, 2, 9),
    task(4, 2, 5, 1, 6),
    task(5, 2, 7, 2, 8),
    task(6, 5, 2, 2, 12),
    task(7, 1, 7, 2, 100, { status: disputed, rewarded: true, submitted: hoursAgo(90), complainant: 1, complaint: '迟迟不确认订单', complained: hoursAgo(20) }),
    task(11, 1, 2, 1, 40, { status: confirmed, rewarded: true, submitted: hoursAgo(36), confirmed: hoursAgo(32) }),
    task(12, 3, 1, 2, 39, { status: submitted, rewarded: true, submitted: hoursAgo(38) }),
    ...neighbours.flatMap(({ uid }, index) => [
      task(100 + index, 1, uid, 1 + index % 2, 24 + index * 7),
      task(200 + index, uid, 1, 1 + index % 2, 20 + index * 9, index % 3 ? {} : { status: submitted, rewarded: true, submitted: hoursAgo(10 + index * 9) }),
    ]),
  ]
}

export const seeds = [
  seed(cardPool, samplePool),
  seed(recommendations, sampleRecommendations),
]
