import type { FormField } from '@/components/forms/diyform/fields'
import type { ServerReply } from '@/core/reply.dto'
import type { SessionUser } from '@/core/session.dto'
import type { SignInDocuments } from '@/utils/signIn/signInDocuments'

/** The reply of "auth". */
export interface SignInConfig extends SignInDocuments {
  title: string
  /** new members may register */
  register: boolean
  /** signing in by code is offered, and registering needs one */
  verifycode: boolean
  /** numbers of other countries are accepted */
  overseaCode: boolean
  /** names the kinds of user name: "手机号/邮箱" */
  registermethod: string
  /** the kinds that a registration accepts, by key */
  regMethods: Partial<Record<'email' | 'mobile' | 'account', string>>
  /** names the member number, with which one can sign in but not register */
  accountname: string
  /** goes back with every request of the page */
  authkey: string
  /** sign-in through other providers is offered; absent means yes */
  quicklogin?: boolean
  /** registering asks for the position */
  forceLocation: boolean
  /** 0 none, 1 optional, 2 required */
  invitaCode: number
  /** the profile fields of the registration */
  formFields: FormField[]
}

/** What a successful sign-in, registration or binding brings. */
export interface SignInReply extends ServerReply {
  member: SessionUser
  /** 1 when an outside account needs a mobile number first */
  needBindMobile?: number
  /** 1 when it may be a new member's or that of one who is here already */
  needBindAccount?: number
  uid?: number
  openId?: string
  unionId?: string
}

export type AvatarReply = ServerReply & { data?: { avatar?: string } }
