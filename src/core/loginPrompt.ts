import { topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { showShortMessage } from './shortMessage'
import { state } from './state'
import { INVITED_GROUP_KEY, REFERRER_KEY } from './storageKeys'

/** The query of the sign-in page: `act`, `rd`, `fromuid`, `gid`, `autoWx`, `isagree`. */
export type AuthNav = Record<string, unknown>

export interface LoginConfirmRequest {
  title?: string
  content?: string
  /** runs when the member refuses */
  cancel?: () => void
  authNav?: AuthNav
}

export interface AccountBanNotice {
  message?: string
  kefuUrl?: string
}

type Presenter<Request> = (request: Request) => void

let showPrompt: Presenter<LoginConfirmRequest> | undefined
let pendingRequest: LoginConfirmRequest | undefined
let showBan: Presenter<AccountBanNotice> | undefined

/** Referrer and group that a sign-in belongs to: as given, else as remembered from the launch or the last group page. */
export function resolveAuthNav({ fromuid, gid }: { fromuid?: unknown, gid?: unknown } = {}) {
  return {
    fromuid: positiveInteger(fromuid) || positiveInteger(storage.get(REFERRER_KEY)) || positiveInteger(state.agentid),
    gid: positiveInteger(gid) || positiveInteger(storage.get(INVITED_GROUP_KEY)),
  }
}

export function mergeLoginAuthNav(request: LoginConfirmRequest = {}): LoginConfirmRequest & { authNav: AuthNav } {
  const authNav: AuthNav = { ...request.authNav }
  const query = topPage()?.query ?? {}
  const { fromuid, gid } = resolveAuthNav({
    fromuid: positiveInteger(authNav.fromuid) || positiveInteger(query.fromuid) || query.invite_uid,
    gid: positiveInteger(authNav.gid) || query.gid,
  })
  if (fromuid)
    authNav.fromuid = fromuid
  if (gid)
    authNav.gid = gid
  return { ...request, authNav }
}

/** True when the request has to wait for the prompt to be mounted; only the last one waits. */
export function presentLoginConfirmModal(request?: LoginConfirmRequest): boolean {
  const merged = mergeLoginAuthNav(request)
  if (showPrompt) {
    showPrompt(merged)
    return false
  }
  pendingRequest = merged
  return true
}

/** Registers the prompt component; returns the function that unregisters it. */
export function registerLoginConfirmModal(present: Presenter<LoginConfirmRequest>): () => void {
  showPrompt = present
  if (pendingRequest) {
    present(pendingRequest)
    pendingRequest = undefined
  }
  return () => {
    if (showPrompt === present)
      showPrompt = undefined
  }
}

export function presentAccountBanPopup(notice: AccountBanNotice): void {
  if (showBan)
    showBan(notice)
  else
    showShortMessage(notice.message || '您的账号已被系统封禁')
}

export function registerAccountBanPopup(present: Presenter<AccountBanNotice>): () => void {
  showBan = present
  return () => {
    if (showBan === present)
      showBan = undefined
  }
}
