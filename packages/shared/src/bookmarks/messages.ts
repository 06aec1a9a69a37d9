import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import { BookmarkSchema, SaveBookmarkSchema } from './records.ts'

const id = z.string()
const path = z.string()
const list = z.array(BookmarkSchema)

export const bookmarks = {
  'bookmarks.list': request(nothing, list),
  'bookmarks.save': request(SaveBookmarkSchema, list),
  'bookmarks.delete': request(id, list),
  'bookmarks.exportFile': request(path, z.object({ count: z.number() })),
  'bookmarks.importFile': request(path, list),
  /** The servers on which people were when an update ended the program. Taking them forgets them. */
  'bookmarks.takeOpenServers': request(nothing, list),
}
