/*
 * Turns a loosely shaped server payload into one flat configuration with defaults, and derives
 * from it whether the stay reward can be claimed and which hint to show. readConfig first picks
 * the record to read, the payload itself or its `data`, then passes values through small
 * converters that replace missing or mistyped input.
 */
import { isRecord, toInteger } from '@/shared/values'
import { normalizeMiniProgramAdUnits } from './feedAds/units'

type Fields = Record<string, unknown>

/** this app's name in `stay_reward_allow_platforms` */
export const PLATFORM = 'app'
const platformNames: Record<string, string> = { app: 'APP', wxapp: '小程序', h5: 'H5' }

/**
 * Missing or unreadable input becomes 0. For `daily_task_count` that leads on to the default 10;
 * for `stay_reward_can_claim`, 0 is a refusal.
 */
const numberOf = (value: unknown) => Number(value) || 0
const isOn = (value: unknown) => value === true || Number(value) === 1
/**
 * An empty list or text counts as absent, which lets the singular name take over in readConfig.
 */
const filled = (value: unknown): value is unknown[] | string => (Array.isArray(value) || typeof value === 'string') && value.length > 0
/**
 * Falsy entries go before the conversion, otherwise null would become the text "null". A bare text
 * such as "b" isn't a list and gives [].
 */
const textsOf = (value: unknown) => (Array.isArray(value) ? value : []).filter(Boolean).map(String)

/** Removes the label that an entry may have after "=". */
const unitOf = (entry: unknown) => String(entry ?? '').trim().replace(/^([^=]+)=.*$/s, '$1').replace(/^[;；\s]+|[;；\s]+$/g, '')

/** Reads advert units as administrators enter them: a list, or a text separated by lines or commas. */
export function parseAdpidList(input: unknown): string[] {
  // Semicolons don't separate entries here; unitOf only strips them from the ends, so "a;b" stays
  // one unit.
  const entries = typeof input === 'string' ? input.split(/\r?\n|[,，]/) : Array.isArray(input) ? input : []
  // Duplicates are merged after the labels are gone, and the first occurrence sets the order.
  return [...new Set(entries.map(unitOf).filter(Boolean))]
}

function platformsOf(value: unknown): string[] {
  if (typeof value === 'string')
    return value.split(/[,|\s]+/).filter(Boolean)
  // A missing value means this app alone, whereas an empty list or text means no platform at all.
  return Array.isArray(value) ? value.map(entry => String(entry ?? '').trim()).filter(Boolean) : [PLATFORM]
}

/** The first text that a record, or its `advert`, has under one of the names, even if it is empty. */
function floatText(records: Fields[], ...names: string[]): string {
  // The order is the priority: a record comes before its own `advert`, and both come before the
  // next record.
  const places = records.flatMap(record => [record, isRecord(record.advert) ? record.advert : {}])
  const texts = places.flatMap(place => names.map(name => place[name]))
  return (texts.find(text => typeof text === 'string') as string | undefined ?? '').trim()
}

/**
 * The singular names count by mere presence, even with an empty value, but the plural ones only as
 * arrays. The wxapp names have no say.
 */
const hasUnits = (record: Fields) => 'waterfall_adpid' in record || 'reward_adpid' in record || Array.isArray(record.waterfall_adpids) || Array.isArray(record.reward_adpids)

/** Reads the configuration of the feed, which servers send in several forms, and adds defaults. */
export function readConfig(payload: Fields = {}) {
  const nested = isRecord(payload.data) ? payload.data : {}
  // Units at the top level make the payload win as a whole. Fields aren't merged with `data` then,
  // apart from the fallbacks for the float link and `complete_debug`.
  const record = hasUnits(payload) || !isRecord(payload.data) ? payload : nested
  const units = (name: string) => filled(record[`${name}s`]) ? record[`${name}s`] : record[name]
  return {
    daily_task_count: numberOf(record.daily_task_count) || 10,
    chat_names: textsOf(record.chat_names),
    chat_contents: textsOf(record.chat_contents),
    scroll_interval: numberOf(record.scroll_interval),
    waterfallAdpids: parseAdpidList(units('waterfall_adpid')),
    rewardAdpids: parseAdpidList(units('reward_adpid')),
    wxappWaterfallAdpids: normalizeMiniProgramAdUnits(units('wxapp_waterfall_adpid')).values,
    wxappRewardAdpids: normalizeMiniProgramAdUnits(units('wxapp_reward_adpid')).values,
    float_link_url: floatText([record, payload], 'float_link_url', 'floatLinkUrl'),
    float_link_name: floatText([record, payload], 'float_link_name', 'floatLinkName'),
    stay_reward_allow_platforms: platformsOf(record.stay_reward_allow_platforms),
    stay_reward_platform: typeof record.stay_reward_platform === 'string' ? record.stay_reward_platform : '',
    stay_reward_can_claim: numberOf(record.stay_reward_can_claim),
    settlement_correlation_supported: Number(Number(record.settlement_correlation_supported) === 1),
    page_stay_reward_seconds: Math.max(0, toInteger(record.page_stay_reward_seconds)),
    complete_debug: Number(isOn(record.complete_debug ?? nested.complete_debug)),
    virtual_contribution_min: record.virtual_contribution_min,
    virtual_contribution_max: record.virtual_contribution_max,
    pageTitle: String(record.task_page_title ?? '').trim() || '广告任务',
  }
}

export type AdConfig = ReturnType<typeof readConfig>

/** The server decides; if it doesn't, the list of platforms does. */
export const canClaimStayReward = ({ stay_reward_can_claim: decision, stay_reward_allow_platforms: platforms }: AdConfig) =>
  decision === 0 || decision === 1 ? decision === 1 : platforms.includes(PLATFORM)

/**
 * Looks at the platforms alone, so the hint is the same whether or not the server allows the
 * claim. A name without a label is shown as it is.
 */
export const stayRewardPlatformHint = ({ stay_reward_allow_platforms: platforms }: AdConfig) =>
  platforms.length ? `仅支持 ${platforms.map(name => platformNames[name] ?? name).join('、')} 领取` : '当前端暂不支持领取红包'
