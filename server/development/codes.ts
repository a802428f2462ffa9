import { Hono } from 'hono'
import type { Server } from '../base/services'
import { VerificationCodes } from '../signIn/verificationCodes'

/** The verification codes that were sent, by number. */
export const routes = ({ use }: Server) => new Hono().get('/', c => c.json(use(VerificationCodes).latest()))
