import { access, readFile } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { app, protocol } from '@brondal/shell/index.ts'
import { Failure } from '../i18n/failure.ts'
import { forOurPages } from '../pictures/answer.ts'
import { pictureType } from '../pictures/picture-type.ts'

export const BUNDLED_PACK_IDS = ['speech', 'speech_male', 'speech_female']

/** Imported packs lie here, one folder each. Its name is the pack's id. */
export const packsFolder = () => join(app.getPath('userData'), 'soundpacks')
const bundledFolder = () => join(app.getResourcesPath(), 'soundpacks')

/** A name, and no way to other folders. */
export const isSafePackId = (id: string) => id !== '' && !id.startsWith('.') && !/\.\.|[/\\:]/.test(id)

export async function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}

/** A file of an imported or a built-in pack, and nothing outside of it. */
export async function resolvePlayableFile(packId: string, file: string): Promise<string> {
  for (const folder of [packsFolder(), bundledFolder()]) {
    const path = fileWithin(folder, packId, file)
    if (path && (await exists(path))) return path
  }
  throw new Failure('sounds.fileMissing')
}

function fileWithin(folder: string, packId: string, file: string): string | undefined {
  const pack = join(folder, packId)
  const path = resolve(pack, file)
  return isSafePackId(packId) && path.startsWith(pack + sep) ? path : undefined
}

export const isImageFile = (file: string) => /^\.(?:png|jpe?g|webp|gif)$/i.test(extname(file))

/** Under this address, the pages show the picture of an imported pack. */
export const addressOfPackFile = (packId: string, file: string) =>
  `brd-soundpack://imported/${encodeURIComponent(packId)}/${encodeURIComponent(file)}`

export function servePackImages(): void {
  protocol.handle('brd-soundpack', ({ url }) => answerPackImage(url))
}

/** Anything else that lies in a pack of others would be a page under an address of ours. */
export async function answerPackImage(url: string): Promise<Response> {
  const [id = '', ...file] = new URL(url).pathname.slice(1).split('/').map(decodeURIComponent)
  const path = fileWithin(packsFolder(), id, file.join('/'))
  try {
    const image = await readFile(path ?? '')
    const type = pictureType(image)
    if (type) return forOurPages(new Response(image, { headers: { 'content-type': type } }))
  } catch {
    // Nothing is there, or nothing that a page could bear.
  }
  return new Response('Not found', { status: 404 })
}
