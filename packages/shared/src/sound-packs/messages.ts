/*
 * Pairs each sound pack operation with the schema of what is asked and the schema of what is
 * answered, and adds the events that report changes. Packs go by their id throughout: reading a
 * sound, deleting and choosing all take it, and the event for a new choice carries nothing else.
 */
import { z } from 'zod'
import { event, request, tabEvent } from '../messages/operation.ts'
import { done, mayBeLeftOut, nothing } from '../messages/payloads.ts'
import {
  PackCatalogDownloadRequestSchema,
  PackCatalogEntrySchema,
  PackCatalogListRequestSchema,
  PackDownloadProgressSchema,
} from '../pack-catalog/records.ts'
import {
  ActiveSoundPackSchema,
  ImportedSoundPackSchema,
  PlayLocalSoundRequestSchema,
  SoundEventPayloadSchema,
} from './records.ts'

const id = z.string()
const openedFolder = done.extend({ path: z.string() })
/**
 * Builds on the answer above, so creating a folder gives the path as well as the id that the other
 * requests take.
 */
const createdFolder = openedFolder.extend({ id })

/**
 * The import answer picks six fields, so its type lacks `catalogId` and both image fields. Listing
 * and downloading answer with the full record.
 */
export const soundPacks = {
  'voice.playLocalSound': request(PlayLocalSoundRequestSchema, done),
  /** For pages that play it themselves. */
  'soundPacks.readSound': request(
    z.object({ packId: id, file: z.string() }),
    z.object({ data: z.instanceof(Uint8Array) }),
  ),
  'soundPacks.list': request(nothing, z.array(ImportedSoundPackSchema)),
  'soundPacks.import': request(
    nothing,
    ImportedSoundPackSchema.pick({
      id: true,
      name: true,
      author: true,
      version: true,
      source: true,
      files: true,
    }),
  ),
  'soundPacks.delete': request(id, done),
  'soundPacks.openFolder': request(nothing, openedFolder),
  'soundPacks.createFolder': request(z.string().optional(), createdFolder),
  'soundPacks.listCatalog': request(
    mayBeLeftOut(PackCatalogListRequestSchema),
    z.array(PackCatalogEntrySchema),
  ),
  'soundPacks.download': request(PackCatalogDownloadRequestSchema, ImportedSoundPackSchema),
  'soundPacks.getActive': request(nothing, ActiveSoundPackSchema),
  'soundPacks.setActive': request(id, done.extend({ id })),

  'connection.soundTriggered': tabEvent(SoundEventPayloadSchema),
  /** Themes and plugins report their downloads here too. */
  'soundPacks.downloadProgressed': event(PackDownloadProgressSchema),
  'soundPacks.activeChanged': event(z.object({ id })),
}
