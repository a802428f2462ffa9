import { isRecord } from '@/shared/values'

const FAILED = '发送失败'
const NO_ANSWER = '网络或接口无响应'
const MAX_LENGTH = 60

const tooFast = /too ?many ?requests|rate ?limit|status ?code ?429|\b429\b|请求过于频繁|请求频繁|发送过快|操作太频繁|操作过于频繁/i
const offline = /request: ?fail|request fail|timeout|timed ?out|network ?error|failed to fetch|网络[连链]接失败/i
const markup = /<!doctype\s+html|<(?:html|head|body|title|style)|<script(?![a-z\d_])|<\/?[a-z][^>]*>/i

function textOf(value: unknown): string {
  if (typeof value === 'object' && value !== null) {
    try {
      return JSON.stringify(value)
    }
    catch {
      return ''
    }
  }
  return String(value ?? '')
}

/** A short reason for the member, whatever format the server has used. */
export function normalizeFailReason(value: unknown, fallback = FAILED): string {
  const text = textOf(value).replace(/\s+/g, ' ').trim()
  if (!text)
    return fallback || FAILED
  if (tooFast.test(text))
    return '发送过快，请稍后重试'
  if (offline.test(text))
    return NO_ANSWER
  if (markup.test(text))
    return FAILED
  return text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}...` : text
}

/** The reason why a message wasn't sent. `reply` is undefined when there was none. */
export function failReasonOf(reply: unknown): string {
  if (!reply)
    return NO_ANSWER
  if (!isRecord(reply))
    return normalizeFailReason(reply)
  const { message, msg, errmsg, errMsg, statusCode, status } = reply
  return message || msg || errmsg
    ? normalizeFailReason(message || msg || errmsg)
    : errMsg ? normalizeFailReason(errMsg, NO_ANSWER) : normalizeFailReason(statusCode || status || '')
}

/** The three most frequent reasons; equally frequent ones in order of appearance. */
export function formatFailReasons(reasons: string[]): string {
  const tally = new Map<string, number>()
  reasons.forEach(reason => tally.set(reason, (tally.get(reason) ?? 0) + 1))
  return [...tally].sort(([, one], [, other]) => other - one).slice(0, 3).map(([reason, count]) => `${reason} ${count}人`).join('；')
}
