import type { Data } from '../base/database'
import { DAY, dayText, now } from '../base/dates'
import { latestBinding, operatorBindings, operatorComplaints, operatorRatings } from '../data/operators'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'

const MAX_NOTE_LENGTH = 500
const MAX_PICTURES = 9
/** about one operator within 24 hours */
const MAX_COMPLAINTS = 3

const categories = ['attitude', 'response', 'quality', 'other']
const severities = ['minor', 'major', 'critical']

/** The operator of the binding, if it is the member's latest one: only that can be rated or complained about. */
function operatorOf(data: Data, uid: number, bindingId: number): number {
  const binding = data.find(operatorBindings, { id: bindingId, uid })
  if (!binding || binding.id !== latestBinding(data, uid)?.id)
    throw new Refusal('当前陪跑关系不可用')
  return binding.operator
}

/** Members can rate their operator once a month. */
export function rateOperator(data: Data, uid: number, bindingId: number, stars: number) {
  const operator = operatorOf(data, uid, bindingId)
  const month = dayText().slice(0, 7)
  if (stars < 1 || stars > 5)
    throw new Refusal('请为运营师打分（1-5 星）')
  if (data.find(operatorRatings, { uid, operator, month }))
    throw new Refusal('本月已评价')
  data.add(operatorRatings, { uid, operator, month, stars })
}

export function complainAboutOperator({ data, params }: Call, uid: number, bindingId: number) {
  const operator = operatorOf(data, uid, bindingId)
  const [category, severity, note] = [text(params.category), text(params.severity), text(params.note)]
  // The phone sends the addresses of its uploads, the table keeps their paths.
  const images = Array.isArray(params.images) ? params.images.map(address => text(address).split('/').at(-1)!) : []
  if (!categories.includes(category) || !severities.includes(severity))
    throw new Refusal('请选择投诉类别')
  if (note.length < 5 || note.length > MAX_NOTE_LENGTH)
    throw new Refusal('请填写投诉详情（至少 5 个字）')
  if (images.length > MAX_PICTURES || images.some(path => !data.find(uploads, { path, uid })))
    throw new Refusal('图片无效，请重新上传')
  const recent = data.rows(operatorComplaints, { uid, operator }).filter(({ addtime }) => addtime > now() - DAY)
  if (recent.length >= MAX_COMPLAINTS)
    throw new Refusal('投诉过于频繁，请明天再试')
  data.add(operatorComplaints, { uid, operator, category, severity, note, images, addtime: now() })
}
