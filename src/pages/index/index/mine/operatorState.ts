import type { MineRow } from './mineRows'

export interface OperatorMineState {
  /** the member has an operator */
  has_active_binding: boolean
  /** application of the member as an operator: 0 none, 1 in review, 2 certified, 3 rejected, 4 revoked */
  apply_status: number
  show_mine_quick_icons: boolean
  show_mine_operator_entry: boolean
  /** operators accept no new members */
  intake_paused: boolean
}

/** Defaults for fields that the server leaves out. */
export const defaultOperatorState: OperatorMineState = {
  has_active_binding: false,
  apply_status: 0,
  show_mine_quick_icons: true,
  show_mine_operator_entry: true,
  intake_paused: false,
}

const training = { text: '报名运营师培训', icon: 'i-ri-graduation-cap-line', url: 'operator/apply' }

/** The row for each state of the application. */
const applications: Record<number, MineRow> = {
  1: { ...training, tag: '审核中' },
  2: { text: '运营师管理中心', icon: 'i-ri-shield-star-line', tag: '已持证', url: 'operator/center' },
  3: { ...training, tag: '已驳回' },
  4: { text: '运营师资格已吊销', icon: 'i-ri-shield-cross-line', tag: '已吊销' },
}

export function operatorRows({ show_mine_operator_entry, has_active_binding: isBound, intake_paused, apply_status }: OperatorMineState): MineRow[] {
  if (!show_mine_operator_entry)
    return []
  const own = { text: isBound ? '我的专属运营师' : '申请运营师陪跑', icon: 'i-ri-customer-service-2-line', tag: isBound ? '已绑定' : '未绑定', url: 'operator/home' }
  return [...intake_paused && !isBound ? [] : [own], applications[apply_status] ?? training]
}
