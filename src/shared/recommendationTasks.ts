/** The status of a recommendation task. "none" is a row without a task; the last three are the steps of a complaint. */
export const taskStates = { none: -1, open: 0, submitted: 1, confirmed: 2, disputed: 3, upheld: 4, dismissed: 5 } as const

export const isDisputed = (status: number) => status >= taskStates.disputed && status <= taskStates.dismissed

/** The reasons that a complaint about a task can have. With `OTHER_REASON`, members write their own. */
export const complaintReasons = [{ type: 1, text: '迟迟不确认订单' }, { type: 2, text: '未要求完成任务' }]
export const OTHER_REASON = 3
