// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { OrvaneServer } from '../app'
import { requiredFaceChecks } from '../data/identities'
import { uploads } from '../data/uploads'
import { receiveCash } from '../money/orders'
import { phone, start } from '../testing'
import { FaceChecks } from './faceChecks'
import { decideIdentity, FACE_FEE } from './identities'

let app: OrvaneServer
/**
 * A complete valid application; the tests spread it and override single fields.
 */
const person = { name: '林晓雨', idcard: '110101199003071234', idcardz: 'z.png', idcardf: 'f.png', idcards: 's.png' }

/**
 * Records the photos of `person` as this member's uploads. "other.png" is left out, which the
 * manual review test below relies on.
 */
function phoneWithPhotos(uid: number) {
  for (const path of ['z.png', 'f.png', 's.png'])
    app.data.add(uploads, { uid, path })
  return phone(app, uid)
}

beforeEach(() => {
  // The tests reuse the same uids, so each one starts the app anew.
  [app] = start()
})

// Follows the status from 0 (waiting) to 2 (rejected), and after a second application to 1
// (passed).
it('accepts an application, and a new one after a rejection', async () => {
  const member = phoneWithPhotos(1)
  expect(await member.get('authentication')).toMatchObject({ verify: { id: 0 }, need_video_auth: false })
  expect(await member.post('authentication/post', person)).toMatchObject({ type: 'success' })
  expect(await member.get('authentication')).toMatchObject({ verify: { status: 0, name: '林晓雨' }, reverify: false })
  // Decides directly on the data, as no route for reviewers is needed here.
  decideIdentity(app.data, 1, false, '照片不清晰')
  expect(await member.get('authentication')).toMatchObject({ verify: { status: 2, checknote: '照片不清晰' }, reverify: true })
  // Replaces the rejected record, so the approval below applies to the new one.
  await member.post('authentication/post', person)
  decideIdentity(app.data, 1, true, '')
  expect(await member.post('authentication/post', person)).toMatchObject({ type: 'error', message: '您已通过实名认证' })
})

// "E12345678" fits the passport pattern but not the mainland one. The Hong Kong number is well
// formed, so that case fails for its missing back, which a passport may omit.
it.each([
  ['a number of another region', { region: 'mainland', idcard: 'E12345678' }, 'error'],
  ['a passport without a back', { region: 'passport', idcard: 'E12345678', idcardf: '' }, 'success'],
  ['a card without a back', { region: 'hongkong', idcard: 'A123456(7)', idcardf: '' }, 'error'],
  ['somebody else\'s photo', { region: 'mainland', idcards: 'other.png' }, 'error'],
])('manual review: %s', async (_, fields, type) => {
  expect(await phoneWithPhotos(1).post('authentication/manual', { ...person, ...fields })).toMatchObject({ type })
})

it('accepts a document for up to three accounts', async () => {
  for (const uid of [1, 2, 3]) {
    await phoneWithPhotos(uid).post('authentication/post', person)
    // Approval matters: waiting applications don't count towards the limit, and the fourth member
    // would get through.
    decideIdentity(app.data, uid, true, '')
  }
  expect(await phoneWithPhotos(4).post('authentication/post', person)).toMatchObject({ type: 'error' })
})

it('requires a face check that the server has seen passed', async () => {
  // This row is what makes the face check compulsory for member 1.
  app.data.add(requiredFaceChecks, { uid: 1 })
  const member = phoneWithPhotos(1)
  // The same route answers with an order first and, once that is paid, with a certifyId.
  const { tid } = await member.post<{ tid: string }>('authentication/getVideoCertifyId', person)
  receiveCash(app.data, tid, 1, FACE_FEE, 'wxpay')
  const { certifyId } = await member.post<{ certifyId: string }>('authentication/getVideoCertifyId', person)
  // The phone's own claim of a result is refused as long as the server's record of the check isn't
  // marked as passed.
  const claim = { ...person, video_verify_code: 1000, video_certify_id: certifyId }
  expect(await member.post('authentication/post', claim)).toMatchObject({ type: 'error' })

  // Asks for a check again after the refused claim, without a second payment.
  const again = await member.post<{ certifyId: string }>('authentication/getVideoCertifyId', person)
  // Sets the result on the server's own object, in place of a real face check.
  app.use(FaceChecks).peek(again.certifyId)!.passed = true
  expect(await member.post('authentication/post', { ...claim, video_certify_id: again.certifyId })).toMatchObject({ type: 'success' })
  // The accepted application has also used up the requirement.
  expect(await member.get('authentication')).toMatchObject({ need_video_auth: false })
})
