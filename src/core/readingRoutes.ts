/**
 * The routes that do something though the app calls them with a GET. Sent twice, they would do it twice, or report a
 * success as a refusal. Those with an idempotency key, such as all that switch something on and off, needn't be listed.
 */
const acting = [
  'auth/code',
  'authentication/ocr',
  'credit/payment',
  'dialog/(cancelchat|clearmsg|notice|rmdialog|useDailyMassSendingLimit)',
  'friend/news',
  'group/(timbuild|timjoin)',
  'member/(delcollect|makefriend|offline|rmfriend|scancode)',
  'mvideo/(disable|preview|remove|share)',
  'operator/(inviteRespond|recommendOperator)',
  'recommend/(complain|confirmTask|submitTask)',
  'redpacket/(grab|sendback)',
  'rewardad/getPublicExposureContact',
  'signin/reportActivity',
  'trtc/\\w+',
  '\\w+/delete',
  '\\w+/\\w+AdSlot',
]

const actingRoute = new RegExp(`^(${acting.join('|')})$`)

/** Whether a GET only reads data. The `state` of a configuration is a token that signs in once. */
export const onlyReads = (route: string, { state }: Record<string, unknown>) => !state && !actingRoute.test(route.replaceAll('.', '/'))
