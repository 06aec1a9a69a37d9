import { createReadStream } from 'node:fs'
import { entries } from 'tar'
import type { ArchiveEntry } from './archive-entry.ts'

const KINDS: Partial<Record<string, ArchiveEntry['kind']>> = {
  File: 'file',
  OldFile: 'file',
  ContiguousFile: 'file',
  Directory: 'folder',
}

export async function* tarEntries(path: string): AsyncGenerator<ArchiveEntry> {
  let damage: unknown
  const options = {
    // Silence packs well. Whoever reads the entries counts their sizes.
    maxDecompressionRatio: Number.POSITIVE_INFINITY,
    onwarn(code: string, message: unknown) {
      if (code === 'TAR_BAD_ARCHIVE') damage = message
    },
  }
  for await (const entry of entries(createReadStream(path), options)) {
    const { type, size } = entry
    yield { path: entry.path, kind: KINDS[type] ?? 'other', bytes: size, read: async () => entry.body }
  }
  if (damage) throw new Error('This is no whole archive', { cause: damage })
}
