import { randomUUID } from 'node:crypto'
import { Refusal } from '../errors.ts'
import type { Vault } from './vault.ts'

export type StoredFile = {
  channelId: number
  /** The full path within the channel, as "/pictures/cat.png". */
  path: string
  isFolder: boolean
  size: number
  changedAt: number
  contentId: string
}

export type Upload = Pick<StoredFile, 'channelId' | 'path' | 'size'> & {
  /** Its channel may be gone by the time that all of it has come. */
  isWanted(): boolean
}

const MOST_FILES = 20_000

/** The files of all channels. Icons and avatars belong to channel 0. */
export type FileStore = ReturnType<typeof createFileStore>

export function createFileStore(vault: Vault, kept: StoredFile[] = []) {
  const files = new Map(kept.map((file) => [keyOf(file), file]))
  let reservedBytes = 0
  for (const path of ['/icons', '/avatars']) {
    if (!files.has(keyOf({ channelId: 0, path }))) add(newFolder(0, path))
  }

  const store = {
    all: () => [...files.values()],
    find: (channelId: number, path: string) => files.get(keyOf({ channelId, path })),
    read: (file: StoredFile) => vault.read(file.contentId),

    /** What stands directly in a folder. */
    list: (channelId: number, folder: string) =>
      store.all().filter((file) => file.channelId === channelId && folderOf(file.path) === folder),

    folderExists: (channelId: number, path: string) =>
      path === '/' || store.find(channelId, path)?.isFolder === true,

    addFolder(channelId: number, path: string): void {
      if (store.find(channelId, path)) throw new Refusal('fileExists')
      add(newFolder(channelId, path))
    },

    /** Holds room for an upload until it is called off or has been written. */
    reserve(bytes: number): () => void {
      const usedBytes = store.all().reduce((sum, { size }) => sum + size, 0)
      if (usedBytes + reservedBytes + bytes > vault.mostBytes) throw new Refusal('notEnoughSpace')
      reservedBytes += bytes
      let isHeld = true
      return () => {
        if (isHeld) reservedBytes -= bytes
        isHeld = false
      }
    },

    /** The file appears once all of it is there; until then an older one of that name stays. */
    async write({ channelId, path, size, isWanted }: Upload, source: AsyncIterable<Buffer>): Promise<void> {
      const contentId = randomUUID()
      try {
        await vault.write(contentId, source)
        const old = store.find(channelId, path)
        const hasPlace = isWanted() && store.folderExists(channelId, folderOf(path)) && !old?.isFolder
        if (!hasPlace) throw new Error('its place is gone')
        add({ channelId, path, isFolder: false, size, changedAt: Date.now(), contentId })
        if (old) await vault.remove(old.contentId)
      } catch (error) {
        await vault.remove(contentId)
        throw error
      }
    },

    rename(channelId: number, from: string, to: string): void {
      if (store.find(channelId, to)) throw new Refusal('fileExists')
      for (const file of within(channelId, from)) {
        files.delete(keyOf(file))
        file.path = to + file.path.slice(from.length)
        files.set(keyOf(file), file)
      }
    },

    /** Removes a file, or a folder with all that is in it. */
    async remove(channelId: number, path: string): Promise<void> {
      const gone = within(channelId, path)
      for (const file of gone) files.delete(keyOf(file))
      for (const { isFolder, contentId } of gone) if (!isFolder) await vault.remove(contentId)
    },
  }
  return store

  function add(file: StoredFile): void {
    if (files.size >= MOST_FILES) throw new Refusal('notEnoughSpace')
    files.set(keyOf(file), file)
  }

  function within(channelId: number, path: string): StoredFile[] {
    const folder = path === '/' ? '/' : `${path}/`
    return store
      .all()
      .filter((file) => file.channelId === channelId && (file.path === path || file.path.startsWith(folder)))
  }
}

export function folderOf(path: string): string {
  return path.slice(0, path.lastIndexOf('/')) || '/'
}

function newFolder(channelId: number, path: string): StoredFile {
  return { channelId, path, isFolder: true, size: 0, changedAt: Date.now(), contentId: '' }
}

function keyOf({ channelId, path }: Pick<StoredFile, 'channelId' | 'path'>): string {
  return `${channelId}:${path}`
}
