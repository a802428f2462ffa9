import type { Server } from '../base/services'
import { Hono } from 'hono'
import { Codes } from '../signIn/codes'
import { SliderChecks } from '../signIn/slider/checks'

/** The verification codes that were sent, and where the latest puzzle's piece belongs. */
export const routes = ({ use }: Server) => new Hono()
  .get('/', c => c.json(use(Codes).latest()))
  .get('/slider', c => c.json({ left: use(SliderChecks).latest() }))
