/*
 * Lets a member apply to become a provider and reports how far the application has got. Both
 * halves rest on one status: the view derives it from the provider check and the stored
 * application, and submission asks that same view before it goes on. The form is checked before
 * the ledger move, so a missing name or a second application is refused before any deposit is
 * taken.
 */
import type { ProviderApplicationData } from '../../src/page-provider/provider.dto'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { identities } from '../data/identities'
import { isProvider, providerApplications } from '../data/providers'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'
import { move } from './ledger'

const MAX_NAME_LENGTH = 50
/** credit that is frozen unless the application is rejected */
const DEPOSIT = 100
const COMPANY = 2

export function providerApplication(data: Data, uid: number): ProviderApplicationData {
  const applied = data.find(providerApplications, { uid })
  // Being a provider outranks the stored row, so a provider without an application still counts as
  // approved. Someone who never applied gets an empty status, and with it the id 0.
  const status = isProvider(data, uid) ? 'approved' : applied?.status ?? ''
  return {
    title: '服务商申请',
    userinfo: { realname: data.find(identities, { uid, status: 1 })?.name ?? '' },
    applyinfo: { id: status ? uid : 0, status, reject_reason: applied?.reason ?? '' },
    serverPoints: DEPOSIT,
  }
}

/** Freezes the deposit and submits the application for review. It replaces a rejected one. */
export function applyAsProvider(call: Call, uid: number) {
  const { data, params } = call
  const { status } = providerApplication(data, uid).applyinfo
  if (status === 'pending' || status === 'approved')
    throw new Refusal(status === 'pending' ? '您的申请正在审核中' : '您已是服务商')
  const [realname, company] = [text(params.realname), text(params.company_name)]
  const isCompany = whole(params.apply_type) === COMPANY
  if (!realname || realname.length > MAX_NAME_LENGTH)
    throw new Refusal('请输入真实姓名')
  if (isCompany && (!company || company.length > MAX_NAME_LENGTH))
    throw new Refusal('请输入公司名称')
  // The spread below stores only the papers of the chosen type; the fields of the other type stay
  // out of the row.
  const papers = isCompany
    ? { company, business_license: ownPicture(call, params.business_license) }
    : { id_card_front: ownPicture(call, params.id_card_front), id_card_back: ownPicture(call, params.id_card_back) }
  // The ledger counts hundredths of a credit, so 100 credits become 10,000. The row keeps the same
  // figure, which the shop page divides by 100 again.
  const frozen = DEPOSIT * 100
  move(data, { account: 'credit1', from: uid, cents: frozen, remark: '服务商申请冻结' })
  data.remove(providerApplications, { uid })
  data.add(providerApplications, { uid, type: isCompany ? COMPANY : 1, realname, ...papers, frozen, addtime: now() })
}
