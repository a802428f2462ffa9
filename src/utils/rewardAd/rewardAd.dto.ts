/** The server's settlement of a video that was watched to the end. */
export interface RewardAdPayload {
  /** the reward */
  reward?: number
  /** the member's credit after that */
  balance?: number
  /** videos paid today */
  today_watched?: number
  /** seconds until the next video may be watched */
  rest_remaining_seconds?: number
  /** 1: the daily limit of this device or network is reached */
  multi_blocked?: number
  /** 1: the member must verify their real name first */
  need_realname?: number
}
