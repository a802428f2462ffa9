/*
 * Serves the points of a group: its rules, check-ins, exchange, logs and manual adjustments.
 * Several actions answer under two route names that share one handler, so a change to that handler
 * affects both. The rules route both saves and reads.
 */
import type { PointsRulesReply } from '../../../src/page-group/points/points.dto'
import { isManager } from '../../data/groups'
import { toolGroup } from '../../groups/access'
import { adjustPoints, exchangeGroupPoints, pointsLog, pointsMembers, saveRules, shownRules, checkInToGroup, checkInState } from '../../groups/points'
import type { Call, Routes } from '../../routing'
import { success } from '../../routing'

/**
 * Two spellings of the same accounts are accepted: 'traffic' means credit1 and 'money' means
 * credit2.
 */
const accounts: Record<string, 'credit1' | 'credit2'> = { credit1: 'credit1', credit2: 'credit2', traffic: 'credit1', money: 'credit2' }

function exchangePoints(call: Call) {
  exchangeGroupPoints(call, accounts[String(call.params.type)])
  return success('兑换成功')
}

export const routes: Routes = {
  'group/pointsrules'(call): PointsRulesReply {
    // Saving comes before reading, so the reply already shows the new rules. Without save the
    // request only reads.
    if (call.params.save)
      saveRules(call)
    const { me, group } = toolGroup(call, call.params.gid)
    return { type: 'success', rules: shownRules(call.data, group.id), isAdmin: isManager(call.data, group, me.uid) }
  },

  /** Returns the member's check-in streak; with `sign`, checks in for today first. */
  'group/sign': call => call.params.sign ? checkInToGroup(call) : checkInState(call),
  'group/points/sign': checkInToGroup,

  'group/pointsexchange': exchangePoints,
  'group/points/exchange': exchangePoints,

  'group/memberpointslog': pointsLog,
  'group/memberpoints': pointsMembers,

  'group/updatepoints'(call) {
    adjustPoints(call)
    return success('操作成功')
  },
}
