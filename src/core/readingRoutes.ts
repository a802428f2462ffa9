/**
 * The routes that do something though the app calls them with a GET. Sent twice, they would do it twice, or report a
 * success as a refusal.
 */
const acting = [
  'auth/code',
  'authentication/ocr',
  'dialog/(cancelchat|clearmsg|notice|rmdialog|useDailyMassSendingLimit)',
  'friend/news',
  'group/(timbuild|timjoin)',
  'member/(delcollect|makefriend|rmfriend|scancode)',
  'mvideo/(disable|remove|share)',
  'operator/(inviteRespond|recommendOperator)',
  'recommend/(complain|confirmTask|submitTask)',
  'redpacket/grab',
  'signin/reportActivity',
  'trtc/\\w+',
  '\\w+/delete',
  '\\w+/\\w+AdSlot',
]

const actingRoute = new RegExp(`^(${acting.join('|')})$`)

/** Whether a GET of this route only reads data. */
export const onlyReads = (route: string) => !actingRoute.test(route.replaceAll('.', '/'))
