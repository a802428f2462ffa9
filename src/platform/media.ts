export interface ChosenFile {
  /** a blob address: it uploads, and pictures and canvases show it */
  path: string
  file: File
}

export interface ChooseOptions {
  /** how many at most */
  count?: number
}

/** Opens the phone's picture chooser; nothing when the member cancels. */
export function chooseImages({ count = 1 }: ChooseOptions = {}): Promise<ChosenFile[] | undefined> {
  return chooseFiles('image/*', count)
}

function chooseFiles(accept: string, count: number): Promise<ChosenFile[] | undefined> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.multiple = count > 1
  // Some browsers forget the choice of an input that is in no document.
  input.hidden = true
  document.body.append(input)

  return new Promise<ChosenFile[] | undefined>((resolve) => {
    input.onchange = () => {
      const files = [...input.files ?? []].slice(0, count)
      resolve(files.length ? files.map(file => ({ path: URL.createObjectURL(file), file })) : undefined)
    }
    input.oncancel = () => resolve(undefined)
    input.click()
  }).finally(() => input.remove())
}

/** Puts a picture among the phone's downloads; rejects when it can't be fetched. */
export async function saveImage(address: string): Promise<void> {
  // A link to another site would open the picture instead of saving it.
  const reply = await fetch(address)
  if (!reply.ok)
    throw new Error(`The picture is not there: ${reply.status}`)
  const link = document.createElement('a')
  link.href = URL.createObjectURL(await reply.blob())
  link.download = new URL(address, location.href).pathname.split('/').at(-1) || 'picture'
  link.click()
  // The browser reads it after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
