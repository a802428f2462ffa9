import { nameFor } from '@/platform/files'

const kinds = {
  docs: { extensions: ['txt', 'pdf', 'xls', 'doc', 'xlsx', 'docx', 'ppt', 'pptx', 'csv'], icon: 'cuIcon-formfill text-cyan' },
  image: { extensions: ['png', 'jpg', 'gif', 'webp', 'bmp', 'jpeg'], icon: 'cuIcon-picfill text-green' },
  video: { extensions: ['mp4', 'avi', 'mv', 'mov', 'rmvb', '3gp', 'vod'], icon: 'cuIcon-videofill text-blue' },
  sound: { extensions: ['mp3', 'amr', 'aac', 'm4a', 'wav', 'ogg'], icon: 'cuIcon-musicfill text-mauve' },
  file: { extensions: [], icon: 'cuIcon-questionfill text-gray' },
} satisfies Record<string, { extensions: string[], icon: string }>

type FileKind = keyof typeof kinds

const order: FileKind[] = ['docs', 'image', 'video', 'sound']

/** The extension in lower case, without the dot. */
export const extensionOf = (name: string) => /\.(\w+)$/.exec(name)?.[1]?.toLowerCase() ?? ''

export const kindOf = (name: string): FileKind => order.find(kind => (kinds[kind].extensions as string[]).includes(extensionOf(name))) ?? 'file'

/** The file's own type counts first, since a name may lack an extension or have a wrong one. */
export function kindOfFile({ type }: Blob, name: string, address: string): FileKind {
  const [family] = type.split('/')
  if (family === 'image' || family === 'video')
    return family
  const named = kindOf(name)
  return named === 'file' ? kindOf(nameInPath(address)) : named
}

/** Adds a missing extension: a picture named "photo" becomes "photo.png". */
export const withExtension = (name: string, file: Blob) => extensionOf(name) ? name : name + (/\.\w+$/.exec(nameFor(file))?.[0] ?? '')

export const downIcon = (name: string) => kinds[kindOf(name)].icon

const MEGABYTE = 1_048_576

export function downSize(bytes: number): string {
  if (bytes > MEGABYTE)
    return `${(bytes / MEGABYTE).toFixed(1)}Mb`
  return bytes > 1024 ? `${(bytes / 1024).toFixed(1)}Kb` : `${bytes}b`
}

/** Shortens a long name in the middle. */
export const shortName = (name: string) => name.length > 20 ? `${name.slice(0, 10)}...${name.slice(-10)}` : name

/** The last part of the address's path, for a file without a name. */
export function nameInPath(address: string): string {
  const path = address.split(/[?#]/)[0] ?? ''
  return path.split('/').findLast(Boolean) ?? address
}
