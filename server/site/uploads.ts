import type { Call } from '../routing'
import type { ReceivedFile } from './forms'
import { randomUUID } from 'node:crypto'
import { open, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { attachmentPath } from '../base/addresses'
import { uploads } from '../data/uploads'
import { Refusal, text } from '../routing'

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

async function firstBytesOf(place: string): Promise<string> {
  const file = await open(place)
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(16), 0, 16, 0)
    return buffer.toString('latin1', 0, bytesRead)
  }
  finally {
    await file.close()
  }
}

/** What a file is, by its first bytes: neither its name nor the type it claims counts. */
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
  // Still pictures in the same container, which most browsers can't show.
  return /^(?:hei|hev|mif|msf|avi)/.test(brand) ? undefined : 'mp4'
}

/** Recorders put a voice into the same containers as a film. */
const audioExtensions: Partial<Record<Extension, Extension>> = { webm: 'weba', mp4: 'm4a' }

const mediaFamilies: Record<string, string> = { image: 'image/', video: 'video/', voice: 'audio/', audio: 'audio/' }

/** Keeps a file under a random name and returns that name. */
export async function storeUpload(folder: string, { path: place }: ReceivedFile, kind: string): Promise<string> {
  // Anything may come along as a file: it is never shown, only saved.
  if (kind === 'file')
    return store(folder, place, 'bin')
  const found = detectExtension(await firstBytesOf(place))
  const family = mediaFamilies[kind]
  const extension = found && family === 'audio/' ? audioExtensions[found] ?? found : found
  if (!extension || !family || !mediaTypes[extension].startsWith(family))
    throw new Refusal('不支持的文件格式')
  return store(folder, place, extension)
}

async function store(folder: string, place: string, extension: string): Promise<string> {
  const name = `${randomUUID()}.${extension}`
  await rename(place, join(folder, name))
  return name
}

/** The path of a picture that whoever calls has uploaded, named by its path or its address. */
export function ownPicture({ data, member }: Pick<Call, 'data' | 'member'>, value: unknown): string {
  const path = attachmentPath(text(value))
  if (!mediaType(path).startsWith('image/') || !data.find(uploads, { path, uid: member?.uid ?? 0 }))
    throw new Refusal('图片无效，请重新上传')
  return path
}
