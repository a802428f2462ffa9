/**
 * Sensitive words by category. "certain" ones are always a violation, "suspected" ones also appear in harmless texts.
 */
const kinds = [
  { label: '诈骗', certain: ['刷单返利', '稳赚不赔', '内部荐股'], suspected: ['转给你', '中奖'] },
  { label: '违法交易', certain: ['代开发票', '办证刻章', '出售银行卡'], suspected: [] },
  { label: '赌博', certain: ['网上赌场', '真人荷官'], suspected: ['下注'] },
  { label: '辱骂', certain: ['不得好死'], suspected: ['垃圾', '废物'] },
  { label: '广告', certain: [], suspected: ['加微信', '先到先得', '免费领'] },
  { label: '隐私信息', certain: [], suspected: ['身份证', '密码'] },
]

const either = (words: string[]) => new RegExp(words.join('|'), 'g')

const patterns = kinds.map(({ label, certain, suspected }) => ({ label, certain: new Set(certain), pattern: either([...certain, ...suspected]) }))

interface Finding {
  label: string
  isSuspicion: boolean
  /** the text with "*" in place of the words */
  filtered: string
}

/** Finds sensitive words in plain text or HTML. The words are Chinese, so they never match tags or addresses. */
export function findSensitive(text: string): Finding | undefined {
  const hits = patterns.flatMap(({ label, certain, pattern }) => (text.match(pattern) ?? []).map(word => ({ label, isSuspicion: !certain.has(word) })))
  const worst = hits.find(({ isSuspicion }) => !isSuspicion) ?? hits[0]
  return worst && { ...worst, filtered: patterns.reduce((covered, { pattern }) => covered.replace(pattern, word => '*'.repeat(word.length)), text) }
}
