/*
 * Tests the download manager with the network, the phone's file functions and the file storage
 * replaced by mocks. `restart` imports the module afresh while the map `kept` lives on, so a test
 * can see what survives closing the app. Tests that need a download to end late hold back its
 * promise and resolve it by hand.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { download, openDocument, saveFile as saveToPhone } from '@/platform/files'
import { downSize, kindOf, shortName } from './fileNames'

vi.mock('@/core', () => ({ core: { toast: vi.fn(), userinfo: { uid: 1 } } }))
// Spreading the original keeps its other exports real, among them `nameFor`, which the naming code
// needs.
vi.mock('@/platform/files', async original => ({ ...await original<object>(), download: vi.fn(), openDocument: vi.fn(), saveFile: vi.fn() }))
/**
 * Mock factories run before the module's ordinary constants exist, so the map has to be hoisted
 * with them.
 */
const kept = vi.hoisted(() => new Map<string, { file: Blob }>())
vi.mock('@/platform/keptFiles', () => ({
  keepFile: async (id: string, file: Blob) => void kept.set(id, { file }),
  keptFile: async (id: string) => kept.get(id),
  removeKeptFile: async (id: string) => void kept.delete(id),
}))

/** Loads the module again, like a restart of the app. */
async function restart() {
  // Without the reset, the import would return the same module with its lists still filled.
  vi.resetModules()
  const manager = await import('./downloads')
  await manager.readLists()
  return manager
}

// `mockReset` also drops queued one-time results, so an unused one can't leak into the next test.
beforeEach(() => {
  kept.clear()
  vi.mocked(download).mockReset()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

it('keeps finished files after a restart, and offers to retry interrupted downloads', async () => {
  const first = await restart()
  // The second promise never settles, which leaves film.mp4 running when the app "closes".
  vi.mocked(download).mockResolvedValueOnce(new Blob(['%PDF'])).mockReturnValueOnce(new Promise(() => {}))
  await first.saveFile('https://a.example/report.pdf?v=2')
  void first.saveFile('https://a.example/film.mp4')
  // `saveFile` waits for the stored lists first, so the second download starts a little later. Its
  // record is stored just before `download` is called.
  await vi.waitFor(() => expect(download).toHaveBeenCalledTimes(2))

  const next = await restart()
  // The query "?v=2" is no part of the name, and "%PDF" is 4 bytes long.
  expect(next.files.value).toMatchObject([{ name: 'report.pdf', size: 4 }])
  expect(next.downs.value).toMatchObject([{ name: 'film.mp4', status: next.downloadStates.failed }])
  vi.mocked(download).mockResolvedValueOnce(new Blob(['film']))
  // The retry uses the same record; once finished it goes to the front of the files, hence
  // film.mp4 before report.pdf.
  await next.downloadFile(next.downs.value[0]!.id)
  expect(next.files.value.map(({ name }) => name)).toEqual(['film.mp4', 'report.pdf'])
})

// The columns are the title, the blob's type, the address, the expected name and whether the album
// gets a copy. The type decides before the extension, so film.pdf goes to the album as a video but
// keeps its name. For a.gif the type says nothing useful, so the extension decides.
it.each([
  ['a picture whose address has no file name', 'image/png', 'https://a.example/file?id=5', 'file.png', true],
  ['a video with a document’s extension', 'video/mp4', 'https://a.example/film.pdf', 'film.pdf', true],
  ['a picture of unknown type', 'application/octet-stream', 'https://a.example/a.gif?v=1', 'a.gif', true],
  ['a document', 'application/pdf', 'https://a.example/a.pdf', 'a.pdf', false],
])('saves %s in the right place', async (_, type, address, name, isForAlbum) => {
  const manager = await restart()
  // `beforeEach` resets `download` only, so calls from earlier rows would be counted here.
  vi.mocked(saveToPhone).mockReset()
  vi.mocked(download).mockResolvedValueOnce(new Blob(['…'], { type }))
  await manager.saveFile(address)
  expect(manager.files.value).toMatchObject([{ name }])
  expect(saveToPhone).toHaveBeenCalledTimes(isForAlbum ? 1 : 0)
})

it('never opens a downloaded web page, and downloads from the web only', async () => {
  const manager = await restart()
  vi.mocked(download).mockResolvedValueOnce(new Blob(['<script>'], { type: 'text/html' }))
  await manager.saveFile('https://a.example/page.html')
  // `false` means the document was not shown, which makes `openFile` save a copy of neutral type
  // instead.
  vi.mocked(openDocument).mockResolvedValueOnce(false)
  await manager.openFile(manager.files.value[0]!)
  expect(vi.mocked(saveToPhone).mock.lastCall?.[0]).toMatchObject({ type: 'application/octet-stream' })
  await manager.saveFile('javascript:alert(1)')
  // The one call is for page.html; the script address is turned down before any download.
  expect(download).toHaveBeenCalledTimes(1)
})

it('a removed download never comes back into the list', async () => {
  const manager = await restart()
  let arrive: (file: Blob) => void = () => {}
  vi.mocked(download).mockReturnValueOnce(new Promise(resolve => arrive = resolve))
  const running = manager.saveFile('https://a.example/a.pdf')
  await vi.waitFor(() => expect(manager.downs.value).toHaveLength(1))
  // The mock ignores the abort signal, so the file still arrives and `keep` has to notice that its
  // record is gone.
  await manager.downClear(new Set([manager.downs.value[0]!.id]), false)
  arrive(new Blob(['late']))
  await running
  expect([manager.downs.value, manager.files.value]).toEqual([[], []])
})

it('a member who signs out leaves no downloads, not even a running one', async () => {
  const manager = await restart()
  // Imported after the restart, so that this is the instance with which the manager registered its
  // listener.
  const { accountChanged } = await import('@/store/accountChange')
  let arrive: (file: Blob) => void = () => {}
  vi.mocked(download).mockResolvedValueOnce(new Blob(['a'])).mockReturnValueOnce(new Promise(resolve => arrive = resolve))
  await manager.saveFile('https://a.example/a.pdf')
  const running = manager.saveFile('https://a.example/b.pdf')
  await vi.waitFor(() => expect(download).toHaveBeenCalledTimes(2))
  // The mocked member has uid 1, so this is no change of owner and the list stays.
  accountChanged(1)
  expect(manager.files.value).toHaveLength(1)

  accountChanged(0)
  // Stands for the clearing of the member's storage, which the manager leaves to others.
  kept.clear()
  arrive(new Blob(['late']))
  await running
  await manager.readLists()
  // The late file is stored and removed again; the single entry left is the empty list, written
  // when the download ends.
  expect([manager.downs.value, manager.files.value, kept.size]).toEqual([[], [], 1])
})

it('recognises file kinds, and formats sizes and long names', () => {
  // Only the last extension counts, so "d.pdf.exe" is no document.
  expect(['a.PDF', 'b.gif', 'c', 'd.pdf.exe'].map(kindOf)).toEqual(['docs', 'image', 'file', 'file'])
  // The limits are exclusive: exactly 1024 bytes still shows as bytes, one more as "1.0Kb".
  expect([1024, 1025, 1_048_576, 1_048_577].map(downSize)).toEqual(['1024b', '1.0Kb', '1024.0Kb', '1.0Mb'])
  // The name has 21 characters, one over the limit, so just the "K" gives way to the dots.
  expect(shortName('abcdefghijKLMNOPQRSTU')).toBe('abcdefghij...LMNOPQRSTU')
})
