/*
 * Turns the distributor's sample sales into level 1 commissions, and gives the same member an
 * accepted-looking application row with status 1 for each role.
 */
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { roles, commissions, roleApplications } from '../commissions'
import { DISTRIBUTOR, sampleSales } from './distributorSales'

/**
 * Sales paid from credit1 earn credit1, and other sales earn credit3: a credit2 sale of 19800
 * cents gives 1980 in credit3.
 */
const sampleCommissions = () => sampleSales().map(({ tid, account, earned, addtime }) => (
  { uid: DISTRIBUTOR, tid, role: 'distributor', level: 1, account: account === 'credit1' ? 'credit1' : 'credit3', cents: earned, addtime } as const))

const sampleApplicant = { realname: '满小满', mobile: '13800000005', province: '浙江省', city: '绍兴市', district: '', agent_level: 2 }

const sampleApplications = () => roles.map(role => ({ uid: DISTRIBUTOR, role, status: 1, profile: sampleApplicant, addtime: now() }))

export const seeds = [
  seed(commissions, sampleCommissions),
  seed(roleApplications, sampleApplications),
]
