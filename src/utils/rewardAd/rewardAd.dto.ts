/** What the server says of a video that was watched to the end. */
export interface RewardAdPayload {
  /** what it paid */
  reward?: number
  /** the member's credit after that */
  balance?: number
  /** videos paid today */
  today_watched?: number
  /** a rest that has begun, or that isn't over */
  rest_remaining_seconds?: number
  /** 1: this device or network has had its share of today */
  multi_blocked?: number
  /** 1: only members who have proved their name are paid */
  need_realname?: number
}
