import { randomBytes } from 'node:crypto'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'

type Naming = { prefix: string; longest: number; nameless: string }

/** Makes the folder of a new extension, and answers its name. Nobody else gets the same one. */
export async function makeOwnFolder(parent: string, name: string, naming: Naming): Promise<string> {
  const id = `${naming.prefix}-${asFolderName(name).slice(0, naming.longest) || naming.nameless}`
  await mkdir(parent, { recursive: true })
  try {
    await mkdir(join(parent, id))
    return id
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  const another = `${id}-${randomBytes(3).toString('hex')}`
  await mkdir(join(parent, another))
  return another
}

function asFolderName(name: string): string {
  return name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
}
