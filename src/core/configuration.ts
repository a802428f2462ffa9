import { on } from '@/platform/events'
import { showModal } from '@/platform/ui'
import { isRecord } from '@/shared/values'
import { siteConfig } from '@/siteConfig'
import { cacheread, cachereadsync } from './cache'
import { CallFailed } from './callFailed'
import type { AppConfigReply, Sparse, SystemConfig } from './configuration.dto'
import { applyConfiguration, isValidSystemSession } from './configurationApply'
import { sessionStamp } from './credentials'
import { configurationParams } from './earlyConfiguration'
import { captureFontSizePreferenceEvidence, migrateLegacyFontSize, type FontSizeEvidence } from './fontSize'
import { navito } from './navigation'
import { isServerReply, report, toast } from './replies'
import { get } from './requests'
import { state } from './state'
import { CONFIGURATION_KEY } from './storageKeys'
import { restoreSystemStorage, wipeStorage } from './storageWipe'

interface ReleaseStamp {
  stamp: unknown
  knownAtRequest: unknown
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A reply carried the release stamp of the server's configuration. */
    ReleaseSeen: ReleaseStamp
  }
}

/** Applies the cached configuration, or loads it from the server when there is none or the launch requires it. */
export async function init(launchState = ''): Promise<void> {
  state.platform = 'app'
  state.apitoken = siteConfig.token
  const cached = await cacheread<AppConfigReply>(CONFIGURATION_KEY)
  const handedOver = launchState !== '' && !state.userinfo.uid && !cached?.member?.uid
  // A closed site may have opened again since, and only the server knows.
  const usable = isValidSystemSession(cached) && !cached.system.closesystem
  if (usable && !handedOver && !state.debug) {
    applyConfiguration(cached)
    return
  }
  await initsys(launchState)
}

/** Applies a configuration. When it is invalid, a new one is loaded from the server. */
export function initpage(record: AppConfigReply, evidence?: FontSizeEvidence): void {
  if (isValidSystemSession(record))
    applyConfiguration(record, evidence)
  else
    void initsys()
}

/** Restores the cached member, so that the next request carries the credentials. */
function rememberMember() {
  const cached = cachereadsync<AppConfigReply>(CONFIGURATION_KEY)
  if (state.userinfo.uid || !cached?.member?.uid)
    return
  state.userinfo = cached.member
  state.userset = cached.userset ?? state.userset
}

let loadsRunning = 0

/**
 * Loads the configuration from the server and clears the caches. `launchState` is a one-time token that signs its member
 * in, unless somebody is signed in: a link can bring anybody's token, and the member would go on in that account without
 * noticing. Gives undefined when the server refuses; the member has then seen why.
 */
export async function initsys(launchState = ''): Promise<AppConfigReply | undefined> {
  rememberMember()
  const handOver = state.userinfo.uid ? '' : launchState
  if (handOver)
    state.userinfo = { ...state.userinfo, token: handOver }

  const session = sessionStamp()
  const reply = await fetchConfiguration(handOver)
  if (isServerReply(reply)) {
    report(reply)
    return undefined
  }
  const record = isRecord(reply) ? withPresentMember(reply as AppConfigReply, session) : undefined
  if (!isValidSystemSession(record)) {
    toast('服务器连接失败')
    return undefined
  }

  const evidence = captureFontSizePreferenceEvidence(record)
  state.connected = true
  applyConfiguration(record, evidence)
  offerUpgrade(record.system)
  // Reconnecting loads the configuration too; the caches stay unless something has changed.
  if (isNewTo(cachereadsync<AppConfigReply>(CONFIGURATION_KEY), record))
    wipeStorage(record, evidence)
  else
    restoreSystemStorage(record, evidence)
  void migrateLegacyFontSize(record)
  return record
}

function isNewTo(known: AppConfigReply | null, record: AppConfigReply): boolean {
  const stamp = ({ member, system }: AppConfigReply) => [member?.uid, system.releasedate, system.client?.upgrade].join()
  return !isValidSystemSession(known) || stamp(known) !== stamp(record)
}

async function fetchConfiguration(handOver: string): Promise<unknown> {
  const { uid } = state.userinfo
  loadsRunning++
  try {
    return await get<Sparse<AppConfigReply>>('appconfig', configurationParams(handOver))
  }
  catch (error) {
    // The member's session has just ended; a visitor still needs a configuration to start with.
    if (error instanceof CallFailed && error.reason === 'session' && uid && !state.userinfo.uid && !state.inited)
      return await get<Sparse<AppConfigReply>>('appconfig', configurationParams())
    throw error
  }
  finally {
    loadsRunning--
  }
}

/** Keeps the current member when the reply is for a visitor or was requested by an earlier session. */
function withPresentMember(reply: AppConfigReply, session: string): AppConfigReply {
  const isCurrentSession = sessionStamp() === session
  if (reply.member?.uid && isCurrentSession)
    return reply
  const { userinfo: member, userset } = state
  return isCurrentSession && !member.uid ? { ...reply, member } : { ...reply, member, userset }
}

const releasesSeen = new Set<string>()

/** A new stamp reloads the configuration, once. */
function reloadForRelease({ stamp, knownAtRequest }: ReleaseStamp) {
  const release = String(stamp ?? '')
  const isNews = release !== '' && release !== String(knownAtRequest) && release !== String(state.system.releasedate)
  if (!isNews || loadsRunning || releasesSeen.has(release))
    return
  releasesSeen.add(release)
  // After a failed request, the next reply with this stamp tries again.
  initsys().catch(() => releasesSeen.delete(release))
}

async function offerUpgrade({ client }: Pick<SystemConfig, 'client'>) {
  if (!client?.upgrade || !client.upgradeurl)
    return
  const content = `新版本（V${client.version}），更多好玩优质内容邀请您体验`
  if ((await showModal({ title: '发现新版本', content, cancelText: '本次忽略' })).confirmed)
    navito(client.upgradeurl)
  else
    // Don't offer it again before the next configuration.
    state.system = { ...state.system, client: { ...state.system.client, upgrade: false } }
}

/** For the member's own check in the settings. */
export const checkUpgrade = () => offerUpgrade(state.system)

on('ReleaseSeen', reloadForRelease)
