import { randomUUID } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { finished, pipeline } from 'node:stream/promises'
import { Busboy } from '@fastify/busboy'
import { codeOf } from '../base/errors'
import { Refusal } from '../routing'

/** bytes, enough for a video */
export const MAX_FORM_BYTES = 300 * 1024 * 1024
const MAX_FIELDS = 100
const MAX_FIELD_BYTES = 100_000
const TOO_LARGE = '文件过大，请重新选择'

/** An uploaded file. It is deleted after the request unless the handler has moved it. */
export class ReceivedFile {
  readonly path: string

  constructor(folder: string) {
    this.path = join(folder, `${randomUUID()}.part`)
  }
}

export const isForm = ({ headers }: Request) => headers.get('content-type')?.startsWith('multipart/form-data') ?? false

export async function discardFiles(fields: Record<string, unknown>) {
  await Promise.all(Object.values(fields).map(value => value instanceof ReceivedFile && rm(value.path, { force: true })))
}

/** Reads the rest of a request, since phones only read the reply after they have sent everything. */
export async function discardBody({ body, bodyUsed, headers }: Request) {
  if (body && !bodyUsed && Number(headers.get('content-length')) <= MAX_FORM_BYTES)
    await body.pipeTo(new WritableStream()).catch(() => {})
}

/** Reads the fields of a form. Its file is streamed to the disk, so that a video takes no memory. */
export async function receiveForm(request: Request, folder: string, mostBytes: number): Promise<Record<string, unknown>> {
  if (!request.body || Number(request.headers.get('content-length')) > mostBytes)
    throw new Refusal(TOO_LARGE)
  const fields: Record<string, unknown> = {}
  const writing: Promise<void>[] = []
  const source = Readable.fromWeb(request.body as Parameters<typeof Readable.fromWeb>[0])
  const form = new Busboy({
    headers: { 'content-type': request.headers.get('content-type') ?? '' },
    limits: { files: 1, fileSize: mostBytes, fields: MAX_FIELDS, fieldSize: MAX_FIELD_BYTES },
  })
  form.on('field', (name, value) => fields[name] = value)
  form.on('file', (name, stream) => {
    const file = fields[name] = new ReceivedFile(folder)
    stream.once('limit', () => source.destroy(new Refusal(TOO_LARGE)))
    const copy = createWriteStream(file.path, { mode: 0o600 })
    const written = finished(stream.pipe(copy))
    // On a full disk, read on: phones only read the reply after they have sent everything.
    written.catch(() => stream.resume())
    for (const input of [source, stream])
      input.on('error', error => copy.destroy(error))
    writing.push(written)
  })
  try {
    await pipeline(source, form)
    await Promise.all(writing)
    return fields
  }
  catch (error) {
    await Promise.allSettled(writing)
    await discardFiles(fields)
    throw error instanceof Refusal || codeOf(error) === 'ENOSPC' ? error : new Refusal('上传中断，请重试')
  }
}
