/*
 * Keeps the app-wide state: the session, unread count, open conversation, text size, permissions
 * and the assistant's subscription. Signing in or out changes the session fields first and then
 * notifies the listeners of `onAccountChange`. Changes of the unread count pass through
 * `setnewmsg`, which also updates the icon. The subscription is cached with the time of its
 * arrival, and a reply is dropped if the account has changed meanwhile.
 */
import { defineStore } from 'pinia'
import { get } from '@/core/requests'
import type { SessionUser } from '@/core/session.dto'
import { type PermissionKind, setBadge } from '@/platform/device'
import { accountChanged } from './accountChange'
import '.'

export { onAccountChange } from './accountChange'

/**
 * Adds the event to the platform's own interface by declaration merging; it exists for type
 * checking and emits nothing.
 */
declare module '@/platform/events' {
  interface AppEvents {
    /** The member has subscribed to the AI assistant, or no longer does. */
    BotSubChanged: void
  }
}

export type TextSize = 'sm' | 'md' | 'lg' | 'xl'

/** The member's subscription of the AI assistant. */
export interface BotSubscription {
  /** 1 active, 2 expired */
  status: number
  plan?: string
  /** seconds */
  expires_at?: number
  expires_in_days?: number
  auto_renew?: number
}

export interface BotSubInfo {
  subscription?: BotSubscription
  features?: unknown
  /** milliseconds, 0 = never fetched */
  fetchedAt: number
}

/**
 * What the phone reports. `initPerms` fills in the fields that are absent.
 */
interface AppAuthorizations {
  albumAuthorized?: string
  cameraAuthorized?: string
  locationAuthorized?: string
  locationAccuracy?: string
  microphoneAuthorized?: string
  notificationAuthorized?: string
}

/**
 * In milliseconds, like `fetchedAt` and `Date.now()`, whereas `expires_at` is in seconds.
 */
const BOT_SUB_LIFETIME = 5 * 60 * 1000

function initialState() {
  return {
    hasLogin: false,
    userId: 0,
    userName: '',
    /** total of unread messages, also on the app's icon */
    newMsg: 0,
    userSign: '',
    authToken: '',
    /** the conversation open in the chat page, 0 for none */
    Chatid: 0 as number | string,
    Chattype: 'normal',
    textSize: 'sm' as TextSize,
    permissions: {
      album: 'not determined',
      camera: 'not determined',
      location: 'not determined',
      locationAccuracy: 'unsupported',
      microphone: 'not determined',
      notification: 'not determined',
    },
    /** the permission that the phone is currently asking for */
    authorize: '' as PermissionKind | '',
    botSubInfo: { fetchedAt: 0 } as BotSubInfo,
  }
}

export const useRootStore = defineStore('root', {
  state: initialState,
  actions: {
    login(user: SessionUser) {
      this.userName = user.nickname ?? ''
      this.userId = user.uid
      this.userSign = user.usersign ?? ''
      this.authToken = user.token
      this.hasLogin = true
      // Comes last, so listeners that read the store find the new session complete.
      accountChanged(user.uid)
    },
    logout() {
      this.userName = ''
      this.userId = 0
      this.userSign = ''
      this.authToken = ''
      this.hasLogin = false
      // Must come before the listeners are told, so that they don't find the former member's
      // subscription.
      this.clearBotSubInfo()
      accountChanged(0)
    },

    // Without an argument it clears the count. Set `newMsg` through this action, or the icon shows
    // another number.
    setnewmsg(count = 0) {
      this.newMsg = count
      setBadge(count)
    },
    getnewmsg() {
      this.setnewmsg(this.newMsg + 1)
    },
    // Stops at 0, because a message can be reported as read when the count is already 0.
    readmsg(all = false) {
      this.setnewmsg(all ? 0 : Math.max(0, this.newMsg - 1))
    },

    chatinit({ cid, type }: { cid: number | string, type: string }) {
      this.Chatid = cid
      this.Chattype = type
    },
    clientTextSize(size: TextSize) {
      this.textSize = size
    },

    // Replaces all permissions: a field that the phone leaves out returns to its default, even if
    // it had a value before. `setPerms` changes just the given ones.
    initPerms(phone: AppAuthorizations) {
      this.permissions = {
        album: phone.albumAuthorized ?? 'not determined',
        camera: phone.cameraAuthorized ?? 'not determined',
        location: phone.locationAuthorized ?? 'not determined',
        locationAccuracy: phone.locationAccuracy ?? 'unsupported',
        microphone: phone.microphoneAuthorized ?? 'not determined',
        notification: phone.notificationAuthorized ?? 'not determined',
      }
    },
    setPerms(changes: Partial<ReturnType<typeof initialState>['permissions']>) {
      Object.assign(this.permissions, changes)
    },
    setAuthorize(kind: PermissionKind | '' = '') {
      this.authorize = kind
    },

    // Replaces the whole record, so a part that isn't given becomes undefined instead of keeping
    // its old value.
    setBotSubInfo({ subscription, features }: Partial<BotSubInfo>) {
      this.botSubInfo = { subscription, features, fetchedAt: Date.now() }
    },
    clearBotSubInfo() {
      this.botSubInfo = { subscription: undefined, features: undefined, fetchedAt: 0 }
    },
    /** Loads the subscription when it is older than five minutes, or always with `force`. */
    async refreshBotSub({ force = false } = {}): Promise<BotSubInfo> {
      const { fetchedAt } = this.botSubInfo
      // A record fetched 299,999 ms ago is still used; at 300,000 ms it is loaded again. A
      // `fetchedAt` of 0 always leads to a request.
      if (!force && fetchedAt && Date.now() - fetchedAt < BOT_SUB_LIFETIME)
        return this.botSubInfo

      // Remembered before the request, since `logout` or another `login` may change it while the
      // reply is under way.
      const { userId } = this
      try {
        const reply = await get<(Partial<BotSubInfo> & { message?: Partial<BotSubInfo> }) | null>('member.bot')
        if (userId === this.userId)
          this.setBotSubInfo(reply?.message || reply || {})
      }
      catch {
        // The core has shown the failure; the current record stays.
      }
      // After a failure this is the former record with its old `fetchedAt`, so an outdated one is
      // requested again at the next call. An empty reply, by contrast, is stored as a record
      // without a subscription and counts for five minutes.
      return this.botSubInfo
    },
  },
})
