import { randomUUID } from 'node:crypto'
import { Refusal } from '../errors.ts'
import { createRoom } from './room.ts'
import type { Vault } from './vault.ts'

export type StoredFile = {
  channelId: number
  /** The full path within the channel, as "/pictures/cat.png". */
  path: string
  isFolder: boolean
  size: number
  changedAt: number
  contentId: string
  /** Whose share of the room it takes. What administrators and older servers have left here takes nobody's. */
  owner?: string
  /** The unique id of whoever has uploaded it. Older servers have not noted that. */
  uploaderUid?: string
}

export type Upload = Pick<StoredFile, 'channelId' | 'path' | 'size' | 'owner' | 'uploaderUid'> & {
  /** Its channel may be gone by the time that all of it has come, or somebody else may have been quicker. */
  isWanted(): boolean
}

const MOST_IN_LIST = { files: 20_000, pathCharacters: 2_000_000 }
/** Nobody can name what lies deeper. */
export const MOST_LEVELS = 20

/** The files of all channels. Icons and avatars belong to channel 0. */
export type FileStore = ReturnType<typeof createFileStore>

/** Goes on with what a former server has kept, by its places. */
export function createFileStore(vault: Vault, kept?: Map<string, StoredFile>) {
  const files = kept ?? new Map<string, StoredFile>()
  /** What stands in each folder, so that no question has to go through all files. */
  const folders = new Map<string, Set<StoredFile>>()
  const room = createRoom({ ...MOST_IN_LIST, bytes: vault.mostBytes })
  /** The contents that files have. */
  const named = new Set<string>()
  /** What the disk still has room for, by the last look and all that has come since. */
  let spareBytes = Number.POSITIVE_INFINITY
  for (const file of files.values()) put(file)
  for (const path of ['/icons', '/avatars']) {
    if (!files.has(keyOf({ channelId: 0, path }))) add(newFolder(0, path))
  }
  /** Contents that have come or gone since the list was written down, beginning with those of a killed server. */
  let loose = vault.kept?.loose ?? []
  /** Done once the next server could clear away what has gone by now. */
  let marking = Promise.resolve()
  const contents = new Set(vault.kept?.contents)
  const missing = named.difference(contents).size
  const unnamed = contents.difference(named).difference(new Set(loose)).size

  const store = {
    byPlace: files,
    /** How many files an earlier server has left without contents, and how many contents without a file. */
    missing,
    unnamed,
    all: () => [...files.values()],
    find: (channelId: number, path: string) => files.get(keyOf({ channelId, path })),
    read: (file: StoredFile) => vault.read(file.contentId),

    /** What stands directly in a folder. */
    list: (channelId: number, path: string) => [...(folders.get(keyOf({ channelId, path })) ?? [])],

    folderExists: (channelId: number, path: string) =>
      path === '/' || store.find(channelId, path)?.isFolder === true,

    addFolder(channelId: number, path: string, owner?: string): void {
      if (store.find(channelId, path)) throw new Refusal('fileExists')
      add({ ...newFolder(channelId, path), owner })
    },

    /** Whether a file would fit now. It takes its room as it comes: many are announced that never do. */
    mustHaveRoom(bytes: number, owner?: string): void {
      if (bytes > spareBytes) throw new Refusal('notEnoughSpace')
      room.mustHave({ bytes }, owner)
    },

    /** The file appears once all of it is there; until then an older one of that name stays. */
    async write(
      { channelId, path, size, owner, uploaderUid, isWanted }: Upload,
      source: AsyncIterable<Buffer>,
    ): Promise<void> {
      const contentId = randomUUID()
      let arrivedBytes = 0
      async function* arriving() {
        for await (const chunk of source) {
          store.mustHaveRoom(chunk.length, owner)
          arrivedBytes += chunk.length
          spareBytes -= chunk.length
          room.take({ bytes: chunk.length }, owner)
          yield chunk
        }
      }
      try {
        await vault.loosen(contentId)
        await vault.write(contentId, arriving())
        const old = store.find(channelId, path)
        const hasPlace = isWanted() && store.folderExists(channelId, folderOf(path)) && !old?.isFolder
        if (!hasPlace) throw new Error('its place is gone')
        const changedAt = Date.now()
        add({ channelId, path, isFolder: false, size, changedAt, contentId, owner, uploaderUid })
        if (vault.kept) loose.push(contentId)
        if (old) await discard([old])
      } catch (error) {
        await vault.remove(contentId)
        throw error
      } finally {
        room.giveBack({ bytes: arrivedBytes }, owner)
      }
    },

    /** Whoever makes many names longer takes no more than their share either. */
    rename(channelId: number, from: string, to: string, mover?: string): void {
      if (store.find(channelId, to)) throw new Refusal('fileExists')
      const moving = within(channelId, from)
      const isTooDeep = ({ path }: StoredFile) => levelsOf(to + path.slice(from.length)) > MOST_LEVELS
      if (moving.some(isTooDeep)) throw new Refusal('textTooLong')
      room.mustHave({ pathCharacters: moving.length * (to.length - from.length) }, mover)
      for (const file of moving) {
        drop(file)
        put({ ...file, path: to + file.path.slice(from.length) })
      }
    },

    /** Removes a file, or a folder with all that is in it. */
    async remove(channelId: number, path: string): Promise<void> {
      const gone = within(channelId, path)
      for (const file of gone) drop(file)
      await discard(gone.filter(({ isFolder }) => !isFolder))
    },

    /** Before a list is written down in which contents are missing: a server that is killed then would leave them. */
    whenMarked: () => marking,

    /** Returns how to settle for good what has come and gone by now, once the list has been written down. */
    takeLoose(): () => Promise<void> {
      const { stay = [], go = [] } = Object.groupBy(loose, (id) => (named.has(id) ? 'stay' : 'go'))
      loose = []
      return async () => {
        // Some have been replaced meanwhile.
        for (const contentId of stay) if (named.has(contentId)) await vault.settle(contentId)
        for (const contentId of go) await vault.remove(contentId)
        spareBytes = await vault.spareBytes()
      }
    },
  }
  return store

  /** A server that is killed goes on with its last list, and has to find what stands there. */
  async function discard(gone: StoredFile[]): Promise<void> {
    const marked = (async () => {
      for (const { contentId } of gone) {
        if (!vault.kept) await vault.remove(contentId)
        else {
          await vault.loosen(contentId)
          loose.push(contentId)
        }
      }
    })()
    marking = marking.then(() => marked)
    await marked
  }

  function add(file: StoredFile): void {
    const old = files.get(keyOf(file))
    if (old) drop(old)
    else room.mustHave({ files: 1, pathCharacters: file.path.length }, file.owner)
    put(file)
  }

  function put(file: StoredFile): void {
    files.set(keyOf(file), file)
    if (!file.isFolder) named.add(file.contentId)
    const folder = folderKeyOf(file)
    folders.set(folder, (folders.get(folder) ?? new Set()).add(file))
    room.take(roomOf(file), file.owner)
  }

  function drop(file: StoredFile): void {
    files.delete(keyOf(file))
    named.delete(file.contentId)
    const neighbours = folders.get(folderKeyOf(file))!
    neighbours.delete(file)
    if (neighbours.size === 0) folders.delete(folderKeyOf(file))
    room.giveBack(roomOf(file), file.owner)
  }

  function within(channelId: number, path: string): StoredFile[] {
    const file = store.find(channelId, path)
    const inside = store.list(channelId, path).flatMap((child) => within(channelId, child.path))
    return file ? [file, ...inside] : inside
  }
}

function roomOf({ path, size }: StoredFile) {
  return { files: 1, pathCharacters: path.length, bytes: size }
}

export function folderOf(path: string): string {
  return path.slice(0, path.lastIndexOf('/')) || '/'
}

const levelsOf = (path: string) => path.split('/').length - 1

function newFolder(channelId: number, path: string): StoredFile {
  return { channelId, path, isFolder: true, size: 0, changedAt: Date.now(), contentId: '' }
}

function folderKeyOf({ channelId, path }: StoredFile): string {
  return keyOf({ channelId, path: folderOf(path) })
}

export function keyOf({ channelId, path }: Pick<StoredFile, 'channelId' | 'path'>): string {
  return `${channelId}:${path}`
}
