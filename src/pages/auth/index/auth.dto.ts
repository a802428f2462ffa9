import type { FormField } from '@/components/forms/diyform/fields'
import type { ServerReply } from '@/core/reply.dto'
import type { SessionUser } from '@/core/session.dto'
import type { SignInDocuments } from '@/utils/signIn/signInDocuments'

/** The reply of "auth". */
export interface SignInConfig extends SignInDocuments {
  title: string
  /** new members may register */
  register: boolean
  /** members can sign in with a code, and need one to register */
  verifycode: boolean
  /** numbers of other countries are accepted */
  overseaCode: boolean
  /** names of the accepted kinds of user name: "手机号/邮箱" */
  registermethod: string
  /** names of the kinds that are accepted for a registration */
  regMethods: Partial<Record<'email' | 'mobile' | 'account', string>>
  /** name of the member number, with which one can sign in but not register */
  accountname: string
  /** has to be sent with every request of the page */
  authkey: string
  /** other providers are offered for signing in; absent means yes */
  quicklogin?: boolean
  /** the registration requires the member's position */
  forceLocation: boolean
  /** 0 none, 1 optional, 2 required */
  invitaCode: number
  /** the profile fields of the registration */
  formFields: FormField[]
}

/** Reply to a successful sign-in, registration or binding. */
export interface SignInReply extends ServerReply {
  member: SessionUser
  /** 1 if an account of another provider has to be bound to a mobile number first */
  needBindMobile?: number
  /** 1 if the member has to choose between a new account and an existing one */
  needBindAccount?: number
  uid?: number
  openId?: string
  unionId?: string
}

export type AvatarReply = ServerReply & { data?: { avatar?: string } }
