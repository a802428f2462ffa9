const shellHint = '正式广告位需使用自定义打包的应用'

/** Messages for wrongly configured advert units in the feed. Other errors aren't shown. */
export const waterfallErrorToasts: Record<number, string> = {
  [-5002]: '信息流广告位无效(-5002)：请在广告后台确认该广告位为信息流类型，并已绑定本应用的标识',
  [-5007]: `未获取到广告配置(-5007)：请确认应用标识与广告位所属应用一致，且广告已开通；${shellHint}`,
}

export function rewardVideoErrorToast(code: number, message: string): string {
  const known: Record<number, string> = {
    [-5002]: `广告位无效(-5002)：请在广告后台确认激励视频广告位属于本应用，且包名与签名一致；${shellHint}`,
    [-5005]: '广告暂无填充(-5005)，请稍后重试；或检查网络、多渠道与填充。',
    [-5007]: `未获取到广告配置(-5007)：请确认应用标识与创建广告位的应用一致，且广告位已启用；${shellHint}`,
  }
  return known[code] ?? `激励视频加载失败（${code}）：${message}`
}
