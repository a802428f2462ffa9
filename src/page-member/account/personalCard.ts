/*
 * Composes a member's card of 600 by 880: avatar, name and region at the top, the QR code in the
 * middle, and a hint with a logo below. All pictures are loaded before anything is drawn. Only the
 * QR code is indispensable, as an avatar can be replaced by an initial and the logo by a fallback
 * or by nothing.
 */
import { loadPicture } from '@/platform/pictures'
import { createPoster, type Poster } from '@/platform/poster'
import type { AccountUser } from './account.dto'
import { regionOf } from './profile'

const WIDTH = 600
const HINT = '请使用OrvaneAPP扫码添加我为好友'
const HINT_SIZE = 26
const LOGO_SIZE = 40
const GAP = 12
const fallbackLogo = '/static/logo.jpg'

const face = { x: 80, y: 60, width: 100, height: 100 }

/** Stored addresses may start with "//", without a protocol. */
const load = (address: string) => loadPicture(address.trim().replace(/^\/\//, 'https://'))

/**
 * Tries the addresses in order and gives undefined if none loads, so that a broken avatar or logo
 * can't reject the whole card.
 */
async function firstOf(addresses: string[]): Promise<HTMLImageElement | undefined> {
  for (const address of addresses.filter(address => address.trim())) {
    try {
      return await load(address)
    }
    catch {
      // Try the next address.
    }
  }
}

/**
 * Fills the circle that `face` describes: its centre is 80 + 50 = 130 and 60 + 50 = 110. Change
 * both together.
 */
function drawInitial({ context }: Poster, nickname: string) {
  context.fillStyle = '#cfd8dc'
  context.beginPath()
  context.arc(130, 110, 50, 0, 2 * Math.PI)
  context.fill()
  context.fillStyle = '#fff'
  context.font = '48px sans-serif'
  context.textAlign = 'center'
  context.textBaseline = 'middle'
  // Spreading splits by code points, so that a leading emoji isn't cut in half.
  context.fillText([...nickname.trim()][0] ?? 'O', 130, 110)
}

/** The hint below the code, centred together with the logo before it. */
function drawHint({ context, picture }: Poster, logo?: HTMLImageElement) {
  context.font = `bold ${HINT_SIZE}px sans-serif`
  context.fillStyle = '#333'
  context.textAlign = 'left'
  context.textBaseline = 'middle'
  const before = logo ? LOGO_SIZE + GAP : 0
  // Needs the font set above for measuring. A text 400 wide with a logo starts at (600 - 52 - 400)
  // / 2 = 74.
  const start = (WIDTH - before - context.measureText(HINT).width) / 2
  if (logo)
    picture(logo, { x: start, y: 680, width: LOGO_SIZE, height: LOGO_SIZE })
  context.fillText(HINT, start + before, 700)
}

/** Draws the member's QR code as a picture to share. Rejects if the code can't be loaded. */
export async function drawPersonalCard(user: AccountUser, qrcode: string, logo: string): Promise<Blob> {
  const [code, avatar, mark] = await Promise.all([load(qrcode), firstOf([user.avatar]), firstOf([logo, fallbackLogo])])
  const poster = createPoster(WIDTH, 880)
  if (avatar)
    poster.picture(avatar, face, face.width / 2)
  else
    drawInitial(poster, user.nickname)
  const column = { x: 204, weight: 700, maxWidth: WIDTH - 204 - 40 }
  // `drawInitial` leaves the baseline at 'middle', which would shift the texts.
  poster.context.textBaseline = 'alphabetic'
  poster.text(user.nickname, { ...column, y: 104, size: 34, color: '#222' })
  poster.text(regionOf({ ...user, residedist: '' }).join(' '), { ...column, y: 144, size: 24, color: '#888' })
  poster.picture(code, { x: 80, y: 200, width: 440, height: 440 })
  drawHint(poster, mark)
  return poster.file()
}
