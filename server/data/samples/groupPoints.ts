/*
 * Seeds the point rules of group 102, the points of its members and a check-in streak of member 2
 * that agrees with the sign-in points.
 */
import { DAY, dayText, now, startOfDay } from '../../base/dates'
import { seed } from '../../base/seed'
import { pointRules, groupPoints, groupCheckIns } from '../groupPoints'

const samplePointRules = () => [{ gid: 102, status: true, exchange_rate_limit: 2000, credit1: 20_000, credit2: 5000 }]

/**
 * The three sign-ins of member 2 earn 5, 7 and 9 points, oldest first, because points are 11 - 2 *
 * ago.
 */
const samplePoints = () => [
  ...[1, 2, 3, 4, 5, 6].map(uid => ({ gid: 102, uid, kind: 'manager' as const, points: 200 * uid, remark: '热心帮邻居收快递', peer: 4, addtime: now() - 9 * DAY })),
  ...[3, 2, 1].map(ago => ({ gid: 102, uid: 2, kind: 'sign' as const, points: 11 - 2 * ago, remark: '群签到奖励', addtime: startOfDay() - ago * DAY + 30_000 })),
  { gid: 102, uid: 2, kind: 'speech' as const, points: 12, remark: '群聊发言奖励', addtime: startOfDay() - DAY + 70_000 },
  { gid: 102, uid: 3, kind: 'manager' as const, points: -50, remark: '重复发布广告', peer: 4, addtime: now() - 3 * DAY },
]

/**
 * One second before midnight falls on yesterday, the day of the latest sign-in above; days is 3 to
 * match those three rows.
 */
const sampleSignIns = () => [{ gid: 102, uid: 2, day: dayText(startOfDay() - 1), days: 3 }]

export const seeds = [
  seed(pointRules, samplePointRules),
  seed(groupPoints, samplePoints),
  seed(groupCheckIns, sampleSignIns),
]
