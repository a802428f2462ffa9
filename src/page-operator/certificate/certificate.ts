/*
 * Builds the four label and value rows of an operator's certificate and paints them, with the
 * fixed statement and a seal, onto a 600 by 880 poster. `certificateRows` fills gaps in the record
 * with fallback texts, and `drawCertificate` takes its tuple as it stands: the first row becomes
 * the holder's line, the others follow below it. Line width and colours are state of one shared
 * canvas context, so each shape sets them just before it is drawn.
 */
import { createPoster } from '@/platform/poster'
import { siteDate } from '@/shared/siteTime'
import { siteConfig } from '@/siteConfig'
import type { OperatorCentre } from '../operator.dto'
import { certificateNumber } from '../profile'
import { gradeOf } from '../useOwnRecord'

/** px */
const WIDTH = 600
const HEIGHT = 880
/** characters */
const MAX_HOLDER_LENGTH = 16
/**
 * Room for the holder's name in px: from x = 200 it ends at 550, inside the inner frame's right
 * edge at 560.
 */
const HOLDER_WIDTH = 350

export const statement = '兹证明上述人员经平台审核，正式成为Orvane社交平台官方授权运营师，享有相应授权权益。本证书为身份证明，仅限本人持有，复制无效。'

/** The host name of the site. */
export const siteHost = () => siteConfig.siteroot.replace(/^\w+:\/\//, '').split('/')[0] || location.host

export function certificateRows({ real_name, cert_no, grade, audit_at }: Partial<OperatorCentre>, nickname?: string) {
  // An absent `audit_at` parses to NaN, which fails the test below just as 0 does, so `siteDate`
  // then gets undefined instead of a time.
  const seconds = Number.parseInt(String(audit_at))
  const date = siteDate(seconds > 0 ? seconds * 1000 : undefined)
  // The holder has to stay first, because `drawCertificate` splits that row off by position.
  return [
    ['持证人', (typeof real_name === 'string' && real_name.trim()) || nickname || '运营师'],
    ['证书编号', certificateNumber(cert_no)],
    ['授权等级', gradeOf(grade).name],
    ['颁发日期', `${date.getFullYear()} 年 ${date.getMonth() + 1} 月 ${date.getDate()} 日`],
  ] as const
}

/** Draws the certificate as a picture, with the same texts as on the page. */
export function drawCertificate([holder, ...rows]: ReturnType<typeof certificateRows>): Promise<Blob> {
  const { context, text, file } = createPoster(WIDTH, HEIGHT, { scale: 1, background: '#fff7ed' })

  // The margins come off both sides, so the outer frame, with 28 and 38, measures 544 by 804.
  function frame(margin: number, top: number, width: number, color: string) {
    context.lineWidth = width
    context.strokeStyle = color
    context.strokeRect(margin, top, WIDTH - 2 * margin, HEIGHT - 2 * top)
  }

  context.fillStyle = '#ff7a00'
  context.fillRect(0, 0, WIDTH, 14)
  context.fillStyle = '#ffb673'
  context.fillRect(0, 14, WIDTH, 6)
  frame(28, 38, 3, '#ff7a00')
  frame(40, 50, 1, '#ffd9b3')

  const center = { x: WIDTH / 2, align: 'center' } as const
  text('★  Orvane Kestrune  ★', { ...center, y: 96, size: 20, color: '#ff7a00' })
  text('运营师授权证书', { ...center, y: 156, size: 40, color: '#1f2329' })
  text('Authorized Operator Certificate', { ...center, y: 188, size: 16, color: '#888888' })
  context.lineWidth = 2
  context.strokeStyle = '#ff9a3c'
  context.beginPath()
  context.moveTo(WIDTH / 2 - 100, 212)
  context.lineTo(WIDTH / 2 + 100, 212)
  context.stroke()

  const [label, name] = holder
  // A name of 20 characters becomes 16 plus the ellipsis, 17 in all, and gets a font of floor(350
  // / 17) = 20 px. Up to 10 characters keep the full 32 px.
  const shown = name.length > MAX_HOLDER_LENGTH ? `${name.slice(0, MAX_HOLDER_LENGTH)}…` : name
  text(label, { x: 80, y: 280, size: 18, color: '#888888' })
  // Long names use a smaller font, to fit into the frame.
  text(shown, { x: 200, y: 282, size: Math.min(32, Math.floor(HOLDER_WIDTH / shown.length)), color: '#1f2329' })
  rows.forEach(([label, value], index) => {
    const y = 344 + 64 * index
    text(label, { x: 80, y, size: 18, color: '#888888' })
    text(value, { x: 200, y, size: 22, color: '#1f2329' })
  })
  // At 24 px a line, a sixth line would have y = 686, just above the top of the seal at 750 - 56 =
  // 694.
  text(statement, { x: 80, y: 566, size: 16, color: '#666666', maxWidth: WIDTH - 160, lineHeight: 24, lines: 6 })

  const seal = { x: WIDTH - 130, align: 'center', color: '#cc3333' } as const
  context.lineWidth = 3
  context.strokeStyle = '#cc3333'
  context.beginPath()
  context.arc(WIDTH - 130, HEIGHT - 130, 56, 0, 2 * Math.PI)
  context.stroke()
  text('★', { ...seal, y: 756, size: 28 })
  text('Orvane官方  授权专用章', { ...seal, y: 782, size: 8 })
  text(`Orvane社交平台 · ${siteHost()}`, { x: 80, y: HEIGHT - 76, size: 14, color: '#888888' })
  return file()
}
