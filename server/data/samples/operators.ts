/*
 * Sets up one experienced operator, six neighbours as further operators, and the members whom the
 * first one mentors. Bindings, ratings and bills are all mapped from mentoredMembers, so the same
 * index stands for the same member in each table. A binding and its bill also share their time
 * through `since`.
 */
import type { Resume } from '../../../src/page-operator/operator.dto'
import { applyStates } from '../../../src/shared/operators'
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { operators, operatorBindings, operatorInvites, operatorRatings, operatorBills } from '../operators'
import { neighbours } from './neighbours'
import { trainees } from './trainees'

/** The sample member who has been an operator for years. */
export const OPERATOR = 4
export const OPERATOR_NAME = '余北岛'

const resume: Resume = {
  resume_basic: '来自舟山，常住杭州，做过十年海产生意。',
  resume_experience: '陪跑过一百多位朋友，从第一单做到月入过万。',
  resume_teaching: '每周一次语音复盘，随时在线答疑。',
  resume_philosophy: '不催、不哄、说真话，答应的事一定做到。',
}

/**
 * Applied 210 days ago and audited ten days later. Being a function, it takes the current time
 * when the rows are built, not when the module loads.
 */
const certified = () => ({ status: applyStates.certified, contact: '站内私聊', audited: now() - 200 * DAY, addtime: now() - 210 * DAY })

const sampleOperators = () => [
  { ...certified(), uid: OPERATOR, grade: 2, cert_no: 'OV-2025-0004', real_name: OPERATOR_NAME, intro: '陪您把第一步走稳。', resume },
  ...neighbours.slice(0, 6).map(({ uid, nickname, occupation }, index) => ({ ...certified(), uid, grade: 1 + index % 3, cert_no: `OV-2025-00${uid}`, real_name: nickname, intro: `${occupation || '自由职业者'}，喜欢和新朋友一起成长。` })),
]

const mentoredMembers = [3, ...neighbours.map(({ uid }) => uid), ...trainees.map(({ uid }) => uid)]

/**
 * Members are 90,000 seconds (25 hours) apart in list order: the last one joined 25 hours ago, the
 * one before it 50.
 */
const since = (index: number) => now() - (mentoredMembers.length - index) * 90_000

const sampleBindings = () => mentoredMembers.map((uid, index) => ({ uid, operator: OPERATOR, addtime: since(index) }))

const sampleRatings = () => mentoredMembers.map((uid, index) => ({ uid, operator: OPERATOR, month: '2026-01', stars: index % 5 ? 5 : 4 }))

/**
 * Every fourth bill, from index 3 on, is a cardpool_join over 500 cents, the others are rewards of
 * 200. Both conditions have to stay the same, or action and amount no longer match.
 */
const sampleBills = () => mentoredMembers.map((uid, index) => ({ operator: OPERATOR, uid, action: index % 4 === 3 ? 'cardpool_join' : 'binding_reward', cents: index % 4 === 3 ? 500 : 200, addtime: since(index) }))

export const seeds = [
  seed(operators, sampleOperators),
  seed(operatorBindings, sampleBindings),
  seed(operatorInvites, () => [{ id: 1, operator: OPERATOR, uid: 1, addtime: now() }]),
  seed(operatorRatings, sampleRatings),
  seed(operatorBills, sampleBills),
]
