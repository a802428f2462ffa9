/*
 * Reads app id, path or short link from the text of a code, either from a `weapp:` list or from
 * the queries within it. When neither yields a target, `looksLikeMiniProgramCodePayload` can still
 * recognise the text by its format alone.
 */
import { plainText, queryOf, readings, type CodeQuery } from './codeText'
import { parseWechatContactCardPayload } from './contactCard'

export type ThirdPartyCodePayload =
  | { appId: string, path: string, originalId: string, webUrl: string, raw: string }
  | { shortLink: string, raw: string }
  | { appId: string, path: string, raw: string }

/**
 * At least six characters must follow `wx`: `wx123456` passes, `wx12345` doesn't.
 */
const isAppId = (text = '') => /^wx[\w-]{6,}$/i.test(text)

/** What the code of a third-party WeChat mini program opens; null when the text doesn't say. */
export function parseThirdPartyMiniProgramCodePayload(text: unknown): ThirdPartyCodePayload | null {
  const raw = plainText(text)
  // The prefix settles the format, so an unreadable list gives null without a look at any queries.
  if (/^weapp:/i.test(raw))
    return readSpec(raw)
  for (const reading of readings(raw)) {
    const found = readQuery(queryOf(reading), raw)
    if (found)
      return found
  }
  return null
}

function readSpec(raw: string): ThirdPartyCodePayload | null {
  // `weapp:wx123456,pages/a,gh_abc` fills the first three parts; the absent fourth becomes an
  // empty text through `plainText`.
  const [app = '', path, originalId, webUrl] = raw.slice('weapp:'.length).split(',')
  const appId = plainText(app.split(/\s/)[0])
  return isAppId(appId)
    ? { appId, path: plainText(path), originalId: plainText(originalId), webUrl: plainText(webUrl), raw }
    : null
}

function readQuery(query: CodeQuery, raw: string): ThirdPartyCodePayload | null {
  const shortLink = query.shortLink || query.shortlink
  if (shortLink)
    return { shortLink, raw }
  const appId = query.appId ?? query.appid ?? query.app_id ?? ''
  return isAppId(appId) ? { appId, path: query.path ?? query.page ?? query.pagePath ?? '', raw } : null
}

/** `sign` alone identifies a mini program, `id` only together with `word`. */
const sign = /^(?:weapp:|wxp:|wxpage:|weixin:\/\/dl\/business)|(?:^|[?&,])appid=wx[a-z\d]{12}/i
/**
 * `gh_abc` alone stays unknown, while `gh_abc of a mini one` also matches `word` and counts.
 */
const id = /gh_\w|wx[\da-f]{16}/i
const word = /path=|mini|program|weapp|小程序/i

export function looksLikeMiniProgramCodePayload(text: unknown): boolean {
  const code = plainText(text)
  return sign.test(code)
    || (id.test(code) && word.test(code))
    || parseWechatContactCardPayload(code) !== null
    || parseThirdPartyMiniProgramCodePayload(code) !== null
}
