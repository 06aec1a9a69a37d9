import { opendir, realpath } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'

/** A link in a folder that leads out of it, or nowhere. Whoever opens or copies it gets a file that isn't part of it. */
export async function findLinkOut(folder: string): Promise<string | undefined> {
  const inside = (await realpath(folder)) + sep
  for await (const entry of await opendir(folder, { recursive: true })) {
    if (!entry.isSymbolicLink()) continue
    const link = join(entry.parentPath, entry.name)
    const target = await realpath(link).catch(() => '')
    if (!target.startsWith(inside)) return relative(folder, link)
  }
  return undefined
}
