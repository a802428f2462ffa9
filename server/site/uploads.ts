import { randomUUID } from 'node:crypto'
import { open, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { attachmentPath } from '../base/addresses'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import type { ReceivedFile } from './forms'

const mediaTypes = {
  jpg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  aac: 'audio/aac',
  m4a: 'audio/mp4',
  weba: 'audio/webm',
} as const

type Extension = keyof typeof mediaTypes

const isExtension = (name: string): name is Extension => Object.hasOwn(mediaTypes, name)

export function mediaType(path: string): string {
  const extension = path.slice(path.lastIndexOf('.') + 1)
  return isExtension(extension) ? mediaTypes[extension] : 'application/octet-stream'
}

async function firstBytesOf(path: string): Promise<string> {
  const file = await open(path)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(16), 0, 16, 0)
    return buffer.toString('latin1', 0, bytesRead)
  }
  finally {
    await file.close()
  }
}

/** Detects the type by the first bytes, since the name and the declared type may be wrong. */
function detectExtension(head: string): Extension | undefined {
  if (head.startsWith('\xFF\xD8\xFF'))
    return 'jpg'
  if (head.startsWith('\x89PNG\r\n\x1A\n'))
    return 'png'
  if (head.startsWith('GIF8'))
    return 'gif'
  if (head.startsWith('RIFF') && head.slice(8, 12) === 'WEBP')
    return 'webp'
  if (head.startsWith('RIFF') && head.slice(8, 12) === 'WAVE')
    return 'wav'
  if (head.slice(4, 8) === 'ftyp')
    return extensionOfBrand(head.slice(8, 12))
  if (head.startsWith('\x1A\x45\xDF\xA3'))
    return 'webm'
  if (head.startsWith('OggS'))
    return 'ogg'
  if (head.startsWith('ID3') || /^\xFF[\xE2\xE3\xF2\xF3\xFA\xFB]/.test(head))
    return 'mp3'
  if (/^\xFF[\xF0\xF1\xF8\xF9]/.test(head))
    return 'aac'
}

function extensionOfBrand(brand: string): Extension | undefined {
  if (brand === 'M4A ')
    return 'm4a'
  if (brand === 'qt  ')
    return 'mov'
  // Pictures in the same container, such as HEIC, which most browsers can't show.
  return /^(?:hei|hev|mif|msf|avi)/.test(brand) ? undefined : 'mp4'
}

/** Recorders store voice messages in the same containers as videos. */
const audioExtensions: Partial<Record<Extension, Extension>> = { webm: 'weba', mp4: 'm4a' }

const mediaFamilies: Record<string, string> = { image: 'image/', video: 'video/', voice: 'audio/', audio: 'audio/' }

/** Stores a file under a random name and returns that name. */
export async function storeUpload(folder: string, { path }: ReceivedFile, kind: string): Promise<string> {
  // Any type is allowed for files, which are only downloaded, never displayed.
  if (kind === 'file')
    return store(folder, path, 'bin')
  const found = detectExtension(await firstBytesOf(path))
  const family = mediaFamilies[kind]
  const extension = found && family === 'audio/' ? audioExtensions[found] ?? found : found
  if (!extension || !family || !mediaTypes[extension].startsWith(family))
    throw new Refusal('不支持的文件格式')
  return store(folder, path, extension)
}

async function store(folder: string, path: string, extension: string): Promise<string> {
  const name = `${randomUUID()}.${extension}`
  await rename(path, join(folder, name))
  return name
}

/** The path of a picture, given by its path or address. Throws unless the caller has uploaded it. */
export function ownPicture({ data, member }: Pick<Call, 'data' | 'member'>, value: unknown): string {
  const path = attachmentPath(text(value))
  if (!mediaType(path).startsWith('image/') || !data.find(uploads, { path, uid: member?.uid ?? 0 }))
    throw new Refusal('图片无效，请重新上传')
  return path
}
