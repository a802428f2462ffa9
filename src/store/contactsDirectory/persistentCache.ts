import { byteLength } from '@/core/byteLength'
import type { CompactContactRow } from '@/core/contactsCompact'
import { isRecord } from '@/core/values'
import { storage } from '@/platform/storage'
import type { ContactsSummary } from './record'

/* What the phone keeps of the directory: within a budget, and each value with a checksum, so that damage reads as nothing. */

const prefix = 'VelmoraContactsV2'
const format = 1
const mostBytesOfValue = 1024 * 1024
/** the rest of four megabytes is the index's */
const mostBytes = 4 * 1024 * 1024 - 64 * 1024

type Kind = 'index' | 'manifest' | 'page'

/** By the key of what is stored: its size, and when it was last of use (milliseconds). */
type StorageIndex = Record<string, { bytes: number, at: number }>

export interface StoredManifest extends ContactsSummary {
  /** where the member was in the list */
  activeLetter: string
}

/** Names a part of one version of a member's list; `cursor` is "i" for a letter's first rows, "a:7" for those after friend 7, "b:7" for those before. */
export interface PageId {
  uid: number
  revision: string
  letter: string
  cursor: string
}

export const contactPageKey = ({ uid, revision, letter, cursor }: PageId) => [uid, revision, letter, cursor].join(':')
const pageKey = (key: string) => `${prefix}:page:${encodeURIComponent(key)}`
const manifestKey = (uid: number) => `${prefix}:manifest:${uid}`
const indexKey = `${prefix}:index`

/** Two 32-bit hashes of the text's UTF-16 units, in hexadecimal. */
export function contactsStorageChecksum(text: string): string {
  let a = 0x811C9DC5
  let b = 0x85EBCA77
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i)
    a = Math.imul(a ^ unit, 0x01000193)
    b = Math.imul(b ^ unit, 0xC2B2AE3D)
  }
  return [a, b].map(lane => (lane >>> 0).toString(16).padStart(8, '0')).join('')
}

function seal(kind: Kind, payload: object) {
  const content = { v: format, kind, payload }
  const text = JSON.stringify(content)
  return { bytes: byteLength(text), envelope: { ...content, checksum: contactsStorageChecksum(text) } }
}

/** Only what passed the checks of the wire is ever written, so a sound value needs no second look. */
function open<T>(key: string, kind: Kind): T | undefined {
  const stored = storage.get(key)
  if (!isRecord(stored))
    return undefined
  const { checksum, ...content } = stored
  const isSound = content.v === format && content.kind === kind && checksum === contactsStorageChecksum(JSON.stringify(content))
  return isSound ? content.payload as T : undefined
}

const loadIndex = () => open<StorageIndex>(indexKey, 'index') ?? {}
const saveIndex = (index: StorageIndex) => storage.set(indexKey, seal('index', index).envelope)

function read<T>(key: string, kind: Kind): T | undefined {
  const payload = open<T>(key, kind)
  const index = loadIndex()
  if (payload && index[key]) {
    index[key].at = Date.now()
    saveIndex(index)
  }
  return payload
}

/** False when it doesn't fit; then nothing is left under the key. */
async function write(key: string, kind: Kind, payload: object): Promise<boolean> {
  const { bytes, envelope } = seal(kind, payload)
  if (bytes >= mostBytesOfValue)
    return false
  const index = loadIndex()
  delete index[key]
  saveIndex({ ...makeRoom(index, bytes), [key]: { bytes, at: Date.now() } })
  try {
    await storage.save(key, envelope)
    return true
  }
  catch (error) {
    console.warn('A part of the contact directory could not be stored:', error)
    drop([key])
    return false
  }
}

/** What was of no use for the longest time goes first. */
function makeRoom(index: StorageIndex, bytes: number): StorageIndex {
  const entries = Object.entries(index).sort(([, a], [, b]) => b.at - a.at)
  let used = bytes + entries.reduce((sum, [, entry]) => sum + entry.bytes, 0)
  while (used > mostBytes && entries.length) {
    const [key, entry] = entries.pop()!
    storage.remove(key)
    used -= entry.bytes
  }
  return Object.fromEntries(entries)
}

function drop(keys: string[]) {
  const index = loadIndex()
  for (const key of keys) {
    storage.remove(key)
    delete index[key]
  }
  saveIndex(index)
}

export const readPage = (id: PageId) => read<CompactContactRow[]>(pageKey(contactPageKey(id)), 'page')
export const writePage = (id: PageId, rows: CompactContactRow[]) => write(pageKey(contactPageKey(id)), 'page', rows)

export const readManifest = (uid: number) => read<StoredManifest>(manifestKey(uid), 'manifest')
export const writeManifest = (uid: number, manifest: StoredManifest) => write(manifestKey(uid), 'manifest', manifest)

/** The server no longer gives any other version, so its parts are of no use. */
export function dropOtherRevisions(uid: number, revision: string) {
  const ofMember = pageKey(`${uid}:`)
  const ofRevision = pageKey(`${uid}:${revision}:`)
  drop(storage.keys().filter(key => key.startsWith(ofMember) && !key.startsWith(ofRevision)))
}
