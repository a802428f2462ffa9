import { nameFor } from '@/platform/files'

const kinds = {
  docs: { endings: ['txt', 'pdf', 'xls', 'doc', 'xlsx', 'docx', 'ppt', 'pptx', 'csv'], icon: 'cuIcon-formfill text-cyan' },
  image: { endings: ['png', 'jpg', 'gif', 'webp', 'bmp', 'jpeg'], icon: 'cuIcon-picfill text-green' },
  video: { endings: ['mp4', 'avi', 'mv', 'mov', 'rmvb', '3gp', 'vod'], icon: 'cuIcon-videofill text-blue' },
  sound: { endings: ['mp3', 'amr', 'aac', 'm4a', 'wav', 'ogg'], icon: 'cuIcon-musicfill text-mauve' },
  file: { endings: [], icon: 'cuIcon-questionfill text-gray' },
} satisfies Record<string, { endings: string[], icon: string }>

type FileKind = keyof typeof kinds

const order: FileKind[] = ['docs', 'image', 'video', 'sound']

/** The letters behind the last point. */
export const endingOf = (name: string) => /\.(\w+)$/.exec(name)?.[1]?.toLowerCase() ?? ''

export const kindOf = (name: string): FileKind => order.find(kind => (kinds[kind].endings as string[]).includes(endingOf(name))) ?? 'file'

/** The file itself tells first: a name may say nothing, or something else. */
export function kindOfFile({ type }: Blob, name: string, address: string): FileKind {
  const [family] = type.split('/')
  if (family === 'image' || family === 'video')
    return family
  const named = kindOf(name)
  return named === 'file' ? kindOf(nameIn(address)) : named
}

/** "photo" that is a picture opens as "photo.png". */
export const withEnding = (name: string, file: Blob) => endingOf(name) ? name : name + (/\.\w+$/.exec(nameFor(file))?.[0] ?? '')

export const downIcon = (name: string) => kinds[kindOf(name)].icon

const MEGABYTE = 1_048_576

export function downSize(bytes: number): string {
  if (bytes > MEGABYTE)
    return `${(bytes / MEGABYTE).toFixed(1)}Mb`
  return bytes > 1024 ? `${(bytes / 1024).toFixed(1)}Kb` : `${bytes}b`
}

/** The beginning and the end of a long name, with its ending. */
export const shortName = (name: string) => name.length > 20 ? `${name.slice(0, 10)}...${name.slice(-10)}` : name

/** What a file is called that comes without a name. */
export function nameIn(address: string): string {
  const path = address.split(/[?#]/)[0] ?? ''
  return path.split('/').findLast(Boolean) ?? address
}
