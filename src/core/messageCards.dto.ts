/** A request for a member's phone or WeChat number, or the answer to one. */
export interface ContactExchangeValue {
  /** "phone" or "wechat" */
  exchange_type: string
  message: string
  requester_uid: number
  requester_name: string
  target_name: string
  /** "accept" or "reject" once answered */
  action: string
  /** "pending", "accepted" or "rejected" */
  status: string
  contact_info: string
  requester_contact_info: string
  receiver_contact_info: string
}

/** A step of a recommendation, or of an order for new acquaintances. */
export interface TaskNotice {
  task_id: number
  /** 1 traced recommendation, 2 random recommendation */
  task_type: number
  requester_uid: number
  requester_name: string
  message: string
  /** 2 confirmed; 3 to 5 can't be confirmed any more */
  task_status: number
  task_status_text: string
  task_name: string
  user_nickname: string
  progress_tag: string
  status_text: string
  /** the screenshot is there */
  has_shot: number
  time_assign_text: string
  time_submit_text: string
  time_finish_text: string
}

/** An operator offers to look after the member. */
export interface OperatorInvite {
  action: string
  invite_id: number
  operator_uid: number
  binding_id: number
  operator_nickname: string
  operator_grade: string
  /** "pending", "accepted", "rejected"; anything else has expired */
  status: string
  message: string
}

export interface CardValues {
  contact_exchange_request: ContactExchangeValue
  contact_exchange_reply: ContactExchangeValue
  task_notification: TaskNotice
  friend_request_notice: TaskNotice
  advertiser_audit_notice: TaskNotice
  operator_invite: OperatorInvite
}

export type CardType = keyof CardValues
