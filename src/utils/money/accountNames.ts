/* Each site names these accounts itself. Some servers leave a name out where the site has none. */

export const pointsName = (name?: string) => name || '积分'
export const luckyBagName = (name?: string) => name || '人气福袋'
