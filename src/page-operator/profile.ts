/*
 * Turns raw profile values into display texts and opens the service rules. The helpers accept
 * missing input and return a fallback, so pages can pass fields of a partial record directly.
 */
import { core } from '@/core'
import { openBrowser } from '@/platform/device'
import { decimals } from '@/utils/texts/numberText'
import type { Resume } from './operator.dto'

const MAX_URL_LENGTH = 1024

export const resumeSections: { key: keyof Resume, title: string, placeholder: string }[] = [
  { key: 'resume_basic', title: '一、基础个人信息', placeholder: '介绍你的基础个人信息（姓名 / 所在地 / 从业方向等）' },
  { key: 'resume_experience', title: '二、实战履历', placeholder: '你的实战履历、过往项目与代表成果' },
  { key: 'resume_teaching', title: '三、带教相关介绍', placeholder: '带教方式、擅长领域与服务范围' },
  { key: 'resume_philosophy', title: '四、带教理念与服务承诺', placeholder: '你的带教理念与对用户的服务承诺' },
]

/**
 * Keeps the order of `resumeSections` and drops sections that are absent or blank.
 */
export const filledSections = (resume: Partial<Resume> = {}) => resumeSections
  .map(({ key, title }) => ({ title, text: (resume[key] ?? '').trim() })).filter(({ text }) => text)

export const ratingText = (rating: unknown) => Number(rating) > 0 ? decimals(Number(rating), 1) : '0.0'
/**
 * NaN fails the first test and Infinity the second, so both give "0%".
 */
export const complaintText = (rate: unknown) => Number(rate) > 0 && Number.isFinite(Number(rate)) ? `${decimals(Number(rate), 2)}%` : '0%'

/**
 * "高" is tested first and wins in a name that contains both characters.
 */
export const gradeColor = (name = '', fallback = 'blue') => name.includes('高') ? 'yellow' : name.includes('中') ? 'limegreen' : fallback

export const certificateNumber = (given: unknown) => String(given ?? '').trim() || '未生成'

export function openRules(given: unknown) {
  const address = typeof given === 'string' ? given.trim() : ''
  // Anything but an http or https address of at most 1024 characters counts as rules not yet
  // published.
  if (!/^https?:\/\//i.test(address) || address.length > MAX_URL_LENGTH)
    core.toast('陪跑服务规则即将上线')
  else if (!openBrowser(address))
    core.toast('打开失败，请稍后重试')
}
