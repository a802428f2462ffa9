/*
 * Keeps pages and manifests in the platform's key-value storage, each wrapped in an envelope with
 * a version, a kind and a checksum. An index in the same storage records the size and last use of
 * each value, which decides what is evicted when space runs out. Every page and manifest goes
 * through writeVerified, which makes room, stores, reads back and then updates the index. A
 * manifest names its pages, so pages are written first, then the manifest, and cleanup comes last.
 * The index is loaded and saved as a whole, so overlapping writes could lose each other's entries.
 */
import { byteLength } from '@/core/byteLength'
import { storage as platformStorage } from '@/platform/storage'
import { isRecord } from '@/shared/values'
import type { ContactPage, StoredContactsManifest } from './contactsDirectory.dto'
import { normalizeContactUid } from './format'

/* Stores the directory on the phone within a size limit. Each value has a checksum; damaged values count as missing. */

export const CONTACTS_CACHE_PREFIX = 'VelmoraContactsV2'
/**
 * Values with another version count as damaged, so raising this number discards everything stored
 * before.
 */
export const CONTACTS_CACHE_VERSION = 1
/**
 * A value must stay below this size; one of exactly this size is refused.
 */
export const CONTACTS_CACHE_PER_KEY_BYTES = 1024 * 1024
/**
 * Includes the index reserve, so pages and manifests share 4,194,304 - 65,536 = 4,128,768 bytes.
 */
export const CONTACTS_CACHE_TOTAL_BYTES = 4 * 1024 * 1024
/** the part of the total that is reserved for the index */
export const CONTACTS_CACHE_INDEX_RESERVE_BYTES = 64 * 1024
export const CONTACTS_CACHE_MAX_MANIFEST_PAGES = 128
/** maximum number of pages that one cleanup checks */
export const CONTACTS_CACHE_CLEANUP_LIMIT = 24

type Kind = 'index' | 'manifest' | 'page'

/**
 * Describes one value, under its storage key, so that eviction can choose without opening the
 * values. The index has no entry for itself.
 */
interface IndexEntry {
  /**
   * Size of the whole envelope as JSON, not just of the payload.
   */
  bytes: number
  /** ms; time of the last use */
  at: number
  uid: number
  revision: string
  kind: 'manifest' | 'page'
}

/** The stored format of every value. */
export interface ContactsStorageEnvelope {
  v: number
  kind: Kind
  payload: object
  /** of the other three fields as JSON */
  checksum: string
}

export interface ContactsStorageIndex {
  entries: Record<string, IndexEntry>
}

/** The member and the revision that a page or a manifest belongs to. */
interface Identity {
  uid: number
  revision: string
}

export interface ContactsStorageAdapter {
  /** Rejects if the key doesn't exist. */
  get: (key: string) => Promise<unknown>
  set: (key: string, value: object) => Promise<true>
  remove: (key: string) => Promise<boolean>
  keys: () => Promise<string[]>
}

export class ContactsStorageError extends Error {
  override readonly name = 'ContactsStorageError'
  readonly retriable = false
  readonly code: string

  constructor(code: 'storage_unavailable' | 'contacts_index_too_large', cause?: unknown) {
    super(code, { cause })
    this.code = code
  }
}

type RefusedWrite = 'per_key_limit' | 'total_limit' | 'readback_mismatch' | 'write_failed' | 'index_write_failed' | 'invalid_page' | 'invalid_manifest' | 'missing_manifest_pages'

/**
 * Expected refusals are results rather than exceptions. "stale_owner" comes from
 * persistContactsState, not from the class below.
 */
export type ContactsWriteResult = { stored: true, key: string, bytes: number } | { stored: false, reason?: RefusedWrite | 'stale_owner', bytes?: number, error?: unknown }

/**
 * `pageKeys` holds page keys such as "12:345:A:i"; pageStorageKey turns them into storage keys.
 */
type StoredManifest = StoredContactsManifest & { pageKeys: string[], publishedAt: number }

export function createContactsStorageAdapter(): ContactsStorageAdapter {
  return {
    async get(key) {
      const value = platformStorage.get(key)
      if (value === undefined)
        throw new ContactsStorageError('storage_unavailable')
      return value
    },
    async set(key, value) {
      // Awaited, so that a failed save rejects here and writeVerified can undo the write.
      await platformStorage.save(key, value)
      return true
    },
    async remove(key) {
      platformStorage.remove(key)
      return true
    },
    keys: async () => platformStorage.keys(),
  }
}

/** Two 32-bit hashes of the text's UTF-16 units, in hexadecimal. */
export function contactsStorageChecksum(text: string): string {
  // The two lanes differ in start value and multiplier, so a change goes unnoticed only if it
  // collides in both.
  let a = 0x811C9DC5
  let b = 0x85EBCA77
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i)
    // Math.imul keeps the low 32 bits of the product. Ordinary multiplication could exceed the
    // range of exact integers and lose them.
    a = Math.imul(a ^ unit, 0x01000193)
    b = Math.imul(b ^ unit, 0xC2B2AE3D)
  }
  // Math.imul returns signed numbers; the shift makes them unsigned. Padding keeps each half at
  // eight digits, so the result has 16.
  return [a, b].map(lane => (lane >>> 0).toString(16).padStart(8, '0')).join('')
}

export const utf8ByteLength = byteLength

/**
 * The checksum covers `v`, `kind` and `payload` in this order. openEnvelope has to serialize them
 * in the same order, or no value would pass.
 */
function createEnvelope(kind: Kind, payload: object) {
  const content = { v: CONTACTS_CACHE_VERSION, kind, payload }
  const envelope: ContactsStorageEnvelope = { ...content, checksum: contactsStorageChecksum(JSON.stringify(content)) }
  return { envelope, bytes: utf8ByteLength(JSON.stringify(envelope)) }
}

/**
 * Checks the shape before computing the checksum, and returns the payload only. Missing, foreign,
 * outdated and modified values all become undefined.
 */
function openEnvelope(stored: unknown, kind: Kind): Record<string, unknown> | undefined {
  if (!isRecord(stored) || stored.v !== CONTACTS_CACHE_VERSION || stored.kind !== kind || !isRecord(stored.payload))
    return undefined
  const { v, payload, checksum } = stored
  return checksum === contactsStorageChecksum(JSON.stringify({ v, kind, payload })) ? payload : undefined
}

/**
 * An entry without a usable size is dropped, since it would distort the sum of bytes. Other
 * damaged fields get defaults: any kind but "manifest" becomes "page".
 */
function readEntry(entry: unknown): IndexEntry | undefined {
  const bytes = isRecord(entry) ? normalizeContactUid(entry.bytes) : 0
  if (!isRecord(entry) || !bytes)
    return undefined
  const { at, uid, revision, kind } = entry
  return { bytes, at: normalizeContactUid(at), uid: normalizeContactUid(uid), revision: typeof revision === 'string' ? revision : '', kind: kind === 'manifest' ? kind : 'page' }
}

/**
 * Only the value's uid is normalized, so the expected one must be a normalized number already. A
 * missing revision equals an empty one.
 */
const isOf = (value: Record<string, unknown>, { uid, revision }: Identity) => normalizeContactUid(value.uid) === uid && String(value.revision ?? '') === revision
/**
 * Required before writing: without a member and a revision, a value could be neither matched on
 * reading nor assigned in cleanup.
 */
const isIdentity = (value: unknown): value is Record<string, unknown> => isRecord(value) && normalizeContactUid(value.uid) > 0 && typeof value.revision === 'string' && value.revision !== ''

export interface CacheOptions {
  prefix?: string
  perKeyBytes?: number
  totalBytes?: number
  indexReserveBytes?: number
  maxManifestPages?: number
  cleanupLimit?: number
  now?: () => number
}

/**
 * Reads return null for missing or damaged values. Writes return whether the value was stored, and why not. Callers
 * must queue the writes of a member, see `queueStorageWork`.
 */
export class ContactsPersistentCache {
  private readonly storage: ContactsStorageAdapter
  private readonly prefix: string
  private readonly perKeyBytes: number
  private readonly totalBytes: number
  private readonly indexReserveBytes: number
  private readonly maxManifestPages: number
  private readonly cleanupLimit: number
  private readonly now: () => number
  /** pages with a valid checksum, by page key; checking megabytes of them again would block the app */
  private readonly verified = new Map<string, Identity>()

  constructor(storage = createContactsStorageAdapter(), options: CacheOptions = {}) {
    this.storage = storage
    // With `||`, 0 and an empty prefix give the default. Only the index reserve below accepts 0.
    this.prefix = options.prefix || CONTACTS_CACHE_PREFIX
    this.perKeyBytes = options.perKeyBytes || CONTACTS_CACHE_PER_KEY_BYTES
    this.totalBytes = options.totalBytes || CONTACTS_CACHE_TOTAL_BYTES
    // At most a quarter of the total: with 8000 bytes in all, the default of 65,536 shrinks to
    // 2000.
    this.indexReserveBytes = Math.min(options.indexReserveBytes ?? CONTACTS_CACHE_INDEX_RESERVE_BYTES, Math.floor(this.totalBytes / 4))
    this.maxManifestPages = options.maxManifestPages || CONTACTS_CACHE_MAX_MANIFEST_PAGES
    this.cleanupLimit = options.cleanupLimit || CONTACTS_CACHE_CLEANUP_LIMIT
    this.now = options.now ?? Date.now
  }

  indexKey() { return `${this.prefix}:index` }
  /**
   * One key per member, so the manifest of a new revision overwrites the previous one.
   */
  manifestKey(uid: unknown) { return `${this.prefix}:manifest:${normalizeContactUid(uid)}` }
  /**
   * Encoding turns "12:345:#:i" into "12%3A345%3A%23%3Ai", so the colons of a page key don't mix
   * with those of the prefix.
   */
  pageStorageKey(pageKey = '') { return `${this.prefix}:page:${encodeURIComponent(pageKey)}` }

  /**
   * `except` leaves out the value that is about to be replaced, so that it isn't counted twice.
   */
  indexBytes({ entries }: ContactsStorageIndex, except = ''): number {
    return Object.entries(entries).reduce((sum, [key, { bytes }]) => key === except ? sum : sum + bytes, 0)
  }

  /**
   * A missing key and a failed read both give null. Callers compare with null to decide whether
   * there is a damaged value to remove.
   */
  async getOptional(key: string): Promise<unknown> {
    return this.storage.get(key).catch(() => null)
  }

  /**
   * A missing or damaged index gives an empty one instead of an error. Pages stay readable,
   * because opening them doesn't need the index.
   */
  async loadIndex(): Promise<ContactsStorageIndex> {
    const payload = openEnvelope(await this.getOptional(this.indexKey()), 'index')
    const stored = isRecord(payload?.entries) ? Object.entries(payload.entries) : []
    return { entries: Object.fromEntries(stored.flatMap(([key, value]) => {
      const entry = readEntry(value)
      return entry ? [[key, entry]] : []
    })) }
  }

  async saveIndex({ entries }: ContactsStorageIndex): Promise<true> {
    const { envelope, bytes } = createEnvelope('index', { entries })
    // Throws rather than shortening the index. writeVerified then takes its value back, while
    // updates of the last use ignore the error.
    if (bytes > this.indexReserveBytes)
      throw new ContactsStorageError('contacts_index_too_large')
    return this.storage.set(this.indexKey(), envelope)
  }

  /** Removes the least recently used values until `bytes` fit. Returns false if they still don't. */
  async evictFor(index: ContactsStorageIndex, key: string, bytes: number, keep: string[] = []): Promise<boolean> {
    // With 8000 bytes in all and 2000 reserved, 6000 remain. Four values of 1300 take 5200, so a
    // fifth of that size needs one eviction.
    const fits = () => this.indexBytes(index, key) + bytes <= Math.max(0, this.totalBytes - this.indexReserveBytes)
    // The key being written is left out because it is replaced anyway, and `keep` protects the
    // pages of a manifest that is being published.
    const candidates = Object.keys(index.entries).filter(other => other !== key && !keep.includes(other))
    candidates.sort((a, b) => index.entries[a]!.at - index.entries[b]!.at)
    while (!fits() && candidates.length) {
      const oldest = candidates.shift()!
      await this.storage.remove(oldest)
      // Changes only the index in memory; writeVerified saves it once the new value is in place.
      delete index.entries[oldest]
    }
    return fits()
  }

  /**
   * Stores one value in steps that can be undone: check the size, make room, write, read back, and
   * only then add it to the index. `index` must be freshly loaded, because it is changed here and
   * saved as a whole.
   */
  async writeVerified(key: string, kind: 'manifest' | 'page', payload: object, index: ContactsStorageIndex, keep: string[] = []): Promise<ContactsWriteResult> {
    // Passing through JSON removes undefined fields and detaches the value from later changes, so
    // it can be compared with what is read back.
    const copy = JSON.parse(JSON.stringify(payload)) as Record<string, unknown>
    const { envelope, bytes } = createEnvelope(kind, copy)
    if (bytes >= this.perKeyBytes)
      return { stored: false, reason: 'per_key_limit', bytes }
    if (!await this.evictFor(index, key, bytes, keep))
      return { stored: false, reason: 'total_limit', bytes }

    // Removes the key whatever state it is in, including an earlier value under it. A failing
    // removal is ignored so that the actual reason is returned.
    const refuse = async (reason: RefusedWrite, error?: unknown): Promise<ContactsWriteResult> => {
      await this.storage.remove(key).catch(() => false)
      return { stored: false, reason, bytes, ...error !== undefined && { error } }
    }
    try {
      await this.storage.set(key, envelope)
      // A save that reports success isn't enough: the value must open with a correct checksum and
      // have the same JSON text as the copy.
      const stored = openEnvelope(await this.storage.get(key), kind)
      if (!stored || JSON.stringify(stored) !== JSON.stringify(copy))
        return await refuse('readback_mismatch')
    }
    catch (error) {
      return refuse('write_failed', error)
    }
    // Added only after the value was read back, so the index doesn't list a failed write.
    index.entries[key] = { bytes, at: this.now(), uid: normalizeContactUid(copy.uid), revision: String(copy.revision ?? ''), kind }
    try {
      await this.saveIndex(index)
    }
    catch (error) {
      // The index in memory must not list a value that refuse is about to remove.
      delete index.entries[key]
      return refuse('index_write_failed', error)
    }
    return { stored: true, key, bytes }
  }

  async writePage(page: ContactPage): Promise<ContactsWriteResult> {
    if (!isIdentity(page) || typeof page.key !== 'string')
      return { stored: false, reason: 'invalid_page' }
    const written = await this.writeVerified(this.pageStorageKey(page.key), 'page', page, await this.loadIndex())
    // The read-back has just checked the page, so publishManifest needn't open it again.
    if (written.stored)
      this.verified.set(page.key, { uid: page.uid, revision: page.revision })
    return written
  }

  async readPage(pageKey: string, expected?: Identity): Promise<ContactPage | null> {
    const page = await this.openPage(pageKey, expected)
    // Only a page that was found counts as used; a miss leaves the index alone.
    if (page)
      await this.updateLastUse([pageKey])
    return page
  }

  /** Removes the page if it is damaged or isn't the expected one. */
  private async openPage(pageKey: string, expected?: Identity): Promise<ContactPage | null> {
    const key = this.pageStorageKey(pageKey)
    const stored = await this.getOptional(key)
    const page = openEnvelope(stored, 'page')
    // The key inside the page must match too, so a valid page under the wrong storage key is
    // rejected. Without `expected`, any member and revision are accepted.
    if (page?.key === pageKey && (!expected || isOf(page, expected))) {
      this.verified.set(pageKey, { uid: normalizeContactUid(page.uid), revision: String(page.revision) })
      return page as unknown as ContactPage
    }
    // Null means that nothing could be read, so there is nothing to remove.
    if (stored !== null)
      await this.storage.remove(key)
    return null
  }

  private async updateLastUse(pageKeys: string[]) {
    const index = await this.loadIndex()
    // Saves once for all keys, and not at all if none is in the index. A failure is ignored,
    // because it only makes the order of eviction less exact.
    if (this.touch(index, pageKeys.map(key => this.pageStorageKey(key))))
      await this.saveIndex(index).catch(() => {})
  }

  private touch({ entries }: ContactsStorageIndex, keys: string[]): boolean {
    // Keys without an entry are skipped. The entries are changed in place, so the caller has to
    // save the index.
    const known = keys.flatMap(key => entries[key] ?? [])
    known.forEach(entry => entry.at = this.now())
    return known.length > 0
  }

  /** Stores the manifest with the keys of those of its pages that are stored. */
  async publishManifest(manifest: StoredContactsManifest, pageKeys: string[] = []): Promise<ContactsWriteResult> {
    if (!isIdentity(manifest))
      return { stored: false, reason: 'invalid_manifest' }
    // If the keys can't be listed, the set is empty and each page is opened and checked instead.
    const stored = new Set(await this.storage.keys().catch(() => []))
    const availableKeys: string[] = []
    for (const key of new Set(pageKeys)) {
      // A verified page may have been evicted since, so its presence in storage is checked as
      // well.
      const known = stored.has(this.pageStorageKey(key)) && this.verified.get(key)
      // Verified pages are only compared by member and revision; others are opened, which removes
      // them if they don't match. Once the limit is reached, no further page is opened.
      if (availableKeys.length < this.maxManifestPages && (known ? isOf({ ...known }, manifest) : await this.openPage(key, manifest)))
        availableKeys.push(key)
    }
    // openPages applies the same rule, so such a manifest could never be read back. An empty list
    // needs no pages.
    if (Number(manifest.total) > 0 && !availableKeys.length)
      return { stored: false, reason: 'missing_manifest_pages' }
    const payload: StoredManifest = { ...manifest, pageKeys: availableKeys, publishedAt: this.now() }
    const index = await this.loadIndex()
    const keep = availableKeys.map(key => this.pageStorageKey(key))
    // Marks the pages as used in the index that writeVerified saves below, and `keep` ensures that
    // they aren't evicted to make room for their own manifest.
    this.touch(index, keep)
    return this.writeVerified(this.manifestKey(manifest.uid), 'manifest', payload, index, keep)
  }

  /** Returns the stored manifest with all of its pages, or null if any of them is missing. */
  async readAccount(uid: number): Promise<{ manifest: StoredManifest, pages: ContactPage[] } | null> {
    if (!normalizeContactUid(uid))
      return null
    const key = this.manifestKey(uid)
    const stored = await this.getOptional(key)
    const manifest = openEnvelope(stored, 'manifest') as StoredManifest | undefined
    // Each step runs only if the previous one succeeded, and any failure leads to the removal of
    // the manifest below.
    const pages = manifest && normalizeContactUid(manifest.uid) === uid && typeof manifest.revision === 'string' && await this.openPages(manifest)
    if (pages)
      return { manifest, pages }
    // Without this, an incomplete manifest would be opened in vain on every start. Its remaining
    // pages are left to cleanup.
    if (stored !== null)
      await this.storage.remove(key)
    return null
  }

  private async openPages(manifest: StoredManifest): Promise<ContactPage[] | undefined> {
    const { pageKeys, total } = manifest
    // The same limits as in publishManifest, checked before any page is opened.
    if (!Array.isArray(pageKeys) || pageKeys.length > this.maxManifestPages || (Number(total) > 0 && !pageKeys.length))
      return undefined
    const pages: ContactPage[] = []
    for (const key of pageKeys) {
      // The manifest serves as the expected identity, so pages of another member or revision fail.
      // The first failure ends the loop, and no last use is recorded.
      const page = await this.openPage(key, manifest)
      if (!page)
        return undefined
      pages.push(page)
    }
    // The caller needn't wait until the index is stored.
    void this.updateLastUse(pageKeys)
    return pages
  }

  /** Removes damaged pages, and those of the member that aren't in `pageKeys`. Checks a limited number. */
  async cleanup(uid: number, revision: string, pageKeys: string[], limit = 0) {
    const keys = await this.storage.keys().catch((): string[] => [])
    // A limit of 0 means the cleanup limit of the cache. Only the first keys in storage order are
    // checked, so one call may leave some for later.
    const pages = keys.filter(key => typeof key === 'string' && key.startsWith(`${this.prefix}:page:`)).slice(0, normalizeContactUid(limit) || this.cleanupLimit)
    const removed: string[] = []
    // Leads from storage keys back to page keys, since `verified` is keyed by the latter.
    const keep = new Map(pageKeys.map(key => [this.pageStorageKey(key), key]))
    for (const key of pages) {
      // Pages to keep that were verified in this session are skipped without reading them.
      if (this.verified.has(keep.get(key) ?? ''))
        continue
      const page = openEnvelope(await this.getOptional(key), 'page')
      // An intact page of another member stays. One of this member needs both the right revision
      // and a place among the keys. A damaged page goes, whoever it belonged to.
      const isKept = page && (normalizeContactUid(page.uid) !== uid || (isOf(page, { uid, revision }) && keep.has(key)))
      if (!isKept && await this.storage.remove(key))
        removed.push(key)
    }
    if (removed.length) {
      const { entries } = await this.loadIndex()
      // Also drops entries whose values had already gone when the keys were listed. Manifests keep
      // theirs, because `keys` contains every kind of value.
      const left = Object.entries(entries).filter(([key]) => keys.includes(key) && !removed.includes(key))
      await this.saveIndex({ entries: Object.fromEntries(left) }).catch(() => {})
    }
    return { removed: removed.length, scanned: pages.length }
  }

  /** Removes everything that is stored for a member. */
  async removeAccount(uid: number) {
    // Needed so that cleanup opens each page. It affects other members too, but their pages are
    // merely checked again at the next use.
    this.verified.clear()
    // With no keys to keep and practically no limit, none of the member's pages passes the test in
    // cleanup.
    await this.cleanup(uid, '', [], Number.MAX_SAFE_INTEGER)
    // Removed separately, because cleanup looks at page keys only.
    await this.storage.remove(this.manifestKey(uid))
  }
}
