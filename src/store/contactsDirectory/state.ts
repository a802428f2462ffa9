/*
 * Defines the state of the contact directory and the mutations that change it in place. A manifest
 * describes the whole list, while a segment holds the rows on display; a new manifest always
 * brings its segment, but a segment can also change alone. `generation` and `intentId` let callers
 * recognise outdated work. The mutations store or raise these numbers without comparing them, so a
 * late result that is passed in is applied as it stands.
 */
import type { ContactRenderRow, ContactsSegment, StoredContactsManifest } from './contactsDirectory.dto'
import { CONTACTS_DEFAULT_PAGE_SIZE, CONTACTS_MAX_PAGE_SIZE } from './format'
import type { ContactsErrorRecord } from './requests'
import { flattenContactPages } from './segments'

/** `uid` is 0 while nobody is signed in; `revision` is empty until a list is loaded. */
export interface ContactsState extends StoredContactsManifest {
  /** incremented to invalidate all pending requests */
  generation: number
  /** incremented when the member selects a letter */
  intentId: number
  /** the selected letter while its friends are loading */
  pendingLetter: string
  /** the rows of `segment` */
  renderRows: ContactRenderRow[]
  /**
   * Replace it through `showSegment`, which keeps `renderRows` and the pager's counter in step
   * with it.
   */
  segment: ContactsSegment
  /** incremented with each new `segment` */
  quillPagerGeneration: number
  visible: boolean
  loadingManifest: boolean
  loadingWindow: boolean
  /** The list has changed on the server. */
  stale: boolean
  /** The list comes from the phone's storage. */
  cacheRestored: boolean
  retry: { visible: boolean, attempt: number }
  error: ContactsErrorRecord | null
}

/**
 * A function rather than a constant, so that each state gets its own arrays and objects, which
 * mutations can't share by accident.
 */
export const initialContactsState = (): ContactsState => ({
  uid: 0,
  generation: 0,
  intentId: 0,
  revision: '',
  total: 0,
  buckets: [],
  pageSize: CONTACTS_DEFAULT_PAGE_SIZE,
  maxPageSize: CONTACTS_MAX_PAGE_SIZE,
  activeLetter: '',
  pendingLetter: '',
  renderRows: [],
  segment: flattenContactPages([], new Map()),
  quillPagerGeneration: 0,
  visible: false,
  loadingManifest: false,
  loadingWindow: false,
  stale: false,
  cacheRestored: false,
  lastVerifiedAt: 0,
  retry: { visible: false, attempt: 0 },
  error: null,
})

/**
 * Goes with a higher `generation`: the requests that would have ended these loading states no
 * longer count.
 */
const idle = () => ({ loadingManifest: false, loadingWindow: false, pendingLetter: '' })
const noError = () => ({ error: null, retry: { visible: false, attempt: 0 } })

/**
 * `renderRows` is the same array as `segment.renderRows`, so changing one in place changes the
 * other.
 */
function showSegment(state: ContactsState, segment: ContactsSegment) {
  Object.assign(state, { segment, renderRows: segment.renderRows, quillPagerGeneration: state.quillPagerGeneration + 1 })
}

/**
 * Copies the fields by name and leaves out the manifest's `uid`, which `ACCOUNT_CHANGED` sets. A
 * pending letter and the stale mark belong to the list that is being replaced, so both are
 * cleared.
 */
function setManifest(state: ContactsState, { revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt }: StoredContactsManifest, segment: ContactsSegment) {
  Object.assign(state, { revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt, pendingLetter: '', stale: false })
  showSegment(state, segment)
}

/** All changes of the state go through these functions. */
export const mutations = {
  // Everything starts afresh except `generation`, which goes on counting. Were it reset to 0, a
  // request of the previous account could carry the same number as one of the new account.
  ACCOUNT_CHANGED(state: ContactsState, uid: number) {
    Object.assign(state, initialContactsState(), { uid, generation: state.generation + 1 })
  },
  SET_VISIBLE(state: ContactsState, visible: boolean) {
    state.visible = visible
  },
  // The list and its segment stay, so they are still there when the directory is shown again. An
  // error stays too; the retry state is cleared.
  DEACTIVATE(state: ContactsState) {
    Object.assign(state, idle(), { visible: false, generation: state.generation + 1, retry: noError().retry })
  },
  // The old rows remain on display, marked as stale, until `REPLACE_MANIFEST` or `VERIFIED` clears
  // the mark.
  INVALIDATE(state: ContactsState) {
    Object.assign(state, idle(), { stale: true, generation: state.generation + 1 })
  },
  // A flag that isn't given keeps its value: `{ window: true }` while the manifest is loading
  // leaves both true.
  SET_LOADING(state: ContactsState, { manifest = state.loadingManifest, window = state.loadingWindow }: { manifest?: boolean, window?: boolean }) {
    Object.assign(state, { loadingManifest: manifest, loadingWindow: window })
  },
  SET_RETRY(state: ContactsState, retry: ContactsState['retry']) {
    state.retry = retry
  },
  SET_ERROR(state: ContactsState, error: ContactsErrorRecord) {
    state.error = error
  },
  // For a list that has proved current: the rows and the pager's counter are untouched, so nothing
  // is drawn anew.
  VERIFIED(state: ContactsState, lastVerifiedAt: number) {
    Object.assign(state, noError(), { lastVerifiedAt, stale: false })
  },
  // The caller supplies the new `intentId`. `activeLetter` keeps the former letter until a segment
  // for the new one arrives.
  SELECT_INTENT(state: ContactsState, { intentId, letter }: { intentId: number, letter: string }) {
    Object.assign(state, { intentId, pendingLetter: letter, error: null })
  },
  // An empty `activeLetter` falls back to the one stored in the manifest. Unlike
  // `REPLACE_MANIFEST`, this keeps an existing error and retry state, as stored data says nothing
  // about the server.
  RESTORE_CACHE(state: ContactsState, { manifest, segment, activeLetter }: { manifest: StoredContactsManifest, segment: ContactsSegment, activeLetter: string }) {
    setManifest(state, { ...manifest, activeLetter: activeLetter || manifest.activeLetter }, segment)
    state.cacheRestored = true
  },
  REPLACE_MANIFEST(state: ContactsState, { manifest, segment }: { manifest: StoredContactsManifest, segment: ContactsSegment }) {
    setManifest(state, manifest, segment)
    Object.assign(state, noError(), { cacheRestored: false })
  },
  REPLACE_SEGMENT(state: ContactsState, { activeLetter, segment }: { activeLetter: string, segment: ContactsSegment }) {
    Object.assign(state, noError(), { activeLetter, pendingLetter: '' })
    showSegment(state, segment)
  },
  // An empty `activeLetter` keeps the current one. `pendingLetter` is left alone, so adding a page
  // doesn't end the wait for a selected letter.
  MERGE_SEGMENT(state: ContactsState, { segment, activeLetter }: { segment: ContactsSegment, activeLetter: string }) {
    Object.assign(state, noError(), { activeLetter: activeLetter || state.activeLetter })
    showSegment(state, segment)
  },
}
