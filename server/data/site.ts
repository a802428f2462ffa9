export interface Site {
  /** A different value makes every app reload its configuration. */
  releasedate: number
  closesystem: boolean
  closetext: string
}

export function sampleSite(): Site {
  return { releasedate: 1, closesystem: false, closetext: '系统正在维护，请稍后再来' }
}
