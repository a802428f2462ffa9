/*
 * Fills the application page of a role and stores what a member submits there. applicationFor
 * combines the account's data with the stored application, and applyForRole checks the form and
 * replaces that application. Both look it up by member and role, and applyForRole keeps a single
 * row for each such pair.
 */
import type { ApplicationReply } from '../../src/page-commission/distribution/distribution.dto'
import { now } from '../base/dates'
import type { Role } from '../data/commissions'
import { roleApplications } from '../data/commissions'
import { identities } from '../data/identities'
import type { Call } from '../routing'
import { isRecord, Refusal, signedIn, success, text, whole } from '../routing'
import { isRegion } from '../site/regions'

const MAX_NAME_LENGTH = 50
const MAX_NOTE_LENGTH = 1000
const APPROVED = 1

/** The page on which members apply for a role, with their latest application. */
export function applicationFor(call: Call, role: Role, title: string): ApplicationReply {
  const { data } = call
  const { uid, mobile, resideprovince: province, residecity: city, residedist: district } = signedIn(call)
  const latest = data.find(roleApplications, { uid, role })
  // The form starts with a real name only if the member has an identity record with status 1.
  const realname = data.find(identities, { uid, status: 1 })?.name ?? ''
  return {
    title,
    userinfo: { realname, mobile, province, city, district },
    applyinfo: latest ? { id: uid, status: latest.status, remark: latest.remark, ...latest.profile, profile: latest.profile } : { id: 0, status: 0, remark: '' },
  }
}

/** Submits an application. The mobile number is always the account's own, not the one that the phone sends. */
export function applyForRole(call: Call, role: 'distributor' | 'area') {
  const { data, params } = call
  const { uid, mobile } = signedIn(call)
  const given = isRecord(params.profile) ? params.profile : {}
  const realname = text(given.realname)
  const [province, city, district] = [text(given.province), text(given.city), text(given.district)]
  const agent_level = whole(given.agent_level)
  if (!mobile)
    throw new Refusal('请先绑定手机号')
  if (!realname || realname.length > MAX_NAME_LENGTH)
    throw new Refusal('请输入您的真实姓名')
  // Province and city are required at every level, even for an agent of a whole province.
  if (role === 'area' && (!province || !city || !isRegion(province, city, district)))
    throw new Refusal('请选择完整的地区信息')
  // Level 1 covers a province, 2 a city and 3 a district. Distributors are stored with level 0.
  if (role === 'area' && ![1, 2, 3].includes(agent_level))
    throw new Refusal('请选择哪个级别的代理')
  // Only an approved application blocks a new one. A waiting or rejected one is replaced below.
  if (data.find(roleApplications, { uid, role })?.status === APPROVED)
    throw new Refusal('您的申请已通过，无需重复提交')
  // Removing the old row first keeps one application per role, and the remark on a rejected one
  // goes with it.
  data.remove(roleApplications, { uid, role })
  data.add(roleApplications, {
    uid,
    role,
    profile: { realname, mobile, province, city, district, agent_level: role === 'area' ? agent_level : 0 },
    note: text(params.remark).slice(0, MAX_NOTE_LENGTH),
    addtime: now(),
  })
  return success('申请已提交，请等待审核', { redirect: 'back' })
}
