import { randomBytes } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { packsFolder } from './pack-files.ts'

/** Makes the folder of a new pack, and answers its id. Nobody else gets the same one. */
export async function uniquePackId(name: string): Promise<string> {
  const id = `imported-${slugify(name)}`
  await mkdir(packsFolder(), { recursive: true })
  try {
    await mkdir(join(packsFolder(), id))
    return id
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  const another = `${id}-${randomBytes(3).toString('hex')}`
  await mkdir(join(packsFolder(), another))
  return another
}

/** A name as the names of folders look. */
export function slugify(name: string): string {
  const words = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
  return words.slice(0, 40) || 'pack'
}
