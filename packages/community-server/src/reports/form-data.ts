import { createWriteStream } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import { extname, join } from 'node:path'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import busboy from 'busboy'
import { Refusal } from '../refusal.ts'

export const MOST_FILES = 3
const MOST_FILE_BYTES = 50 * 1024 * 1024
/** All fields together. People type up to 8,000 letters, and the program sends some of them twice. */
const MOST_TEXT = 32 * 1024
export const SILENCE_MS = 30_000
/** They say how a file is to be opened. Any other ending is left out. */
const ENDINGS = ['.log', '.txt', '.json', '.dmp']

export type FormData = {
  fields: Record<string, string>
  /** By the names that they have in the folder: those of strangers could be anything. */
  files: { name: string; givenName: string }[]
}

type Conditions = {
  /** Throws where the fields so far are no reason to keep any files: asked before each, and at the end. */
  mustBeSound(fields: FormData['fields']): void
  /** Throws where there is no room for what has just arrived of a file. */
  mustFit(bytes: number): void
}

/** Reads a form to its end, and writes its files to the folder as they come. */
export async function readFormData(
  request: IncomingMessage,
  folder: string,
  { mustBeSound, mustFit }: Conditions,
): Promise<FormData> {
  const form: FormData = { fields: {}, files: [] }
  const written: Promise<void>[] = []
  let refusal: unknown
  const refuse = (error: unknown) => {
    refusal ??= error
  }

  function checkFields(): void {
    try {
      mustBeSound(form.fields)
    } catch (error) {
      refuse(error)
    }
  }

  async function keep(stream: Readable & { truncated?: boolean }, givenName: string): Promise<void> {
    const ending = extname(givenName).toLowerCase()
    const name = `file-${form.files.length + 1}${ENDINGS.includes(ending) ? ending : ''}`
    form.files.push({ name, givenName })
    async function* arriving() {
      for await (const chunk of stream.iterator({ destroyOnReturn: false })) {
        mustFit(chunk.length)
        yield chunk
      }
    }
    try {
      await pipeline(arriving, createWriteStream(join(folder, name), { flags: 'wx', mode: 0o600 }))
    } finally {
      // What nobody keeps is read all the same: the rest of the form comes behind it.
      stream.resume()
    }
    if (stream.truncated) throw tooLarge()
  }

  const parser = parserOf(request)
  let textLength = 0
  parser.on('field', (name, value, { valueTruncated }) => {
    textLength += value.length
    if (valueTruncated || textLength > MOST_TEXT) refuse(tooLarge())
    else form.fields[name] = value
  })
  parser.on('file', (_, stream, { filename }) => {
    // The form may end in the midst of it, also where nobody keeps it.
    stream.on('error', refuse)
    checkFields()
    // A field for files that nobody has used sends a file without a name.
    if (refusal || !filename) stream.resume()
    else written.push(keep(stream, filename).catch(refuse))
  })
  for (const limit of ['filesLimit', 'fieldsLimit', 'partsLimit'] as const)
    parser.on(limit, () => refuse(tooLarge()))

  request.setTimeout(SILENCE_MS, () => request.destroy())
  await pipeline(request, parser)
  await Promise.all(written)
  checkFields()
  if (refusal) throw refusal
  return form
}

const tooLarge = () =>
  new Refusal('report.tooLarge', { files: MOST_FILES, size: MOST_FILE_BYTES / 1024 ** 2 }, 413)

function parserOf({ headers }: IncomingMessage) {
  try {
    return busboy({
      headers,
      defParamCharset: 'utf8',
      limits: {
        fieldNameSize: 100,
        fieldSize: 32 * 1024,
        fields: 30,
        files: MOST_FILES,
        fileSize: MOST_FILE_BYTES + 1,
      },
    })
  } catch {
    throw new Refusal('request.invalid')
  }
}
