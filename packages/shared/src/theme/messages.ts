/*
 * Describes how themes are listed, chosen, made, imported, deleted and downloaded. Choosing one
 * answers with its id but not its CSS. The CSS comes with `themes.getActive` and
 * `themes.activeChanged`, which share one payload, so the same code can apply either.
 */
import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import { PackCatalogDownloadRequestSchema } from '../pack-catalog/records.ts'
import { ActiveThemePayloadSchema, ThemeListEntrySchema } from './records.ts'

const id = z.string()
const openedFolder = done.extend({ path: z.string() })
/**
 * Adds the id to the path, so a caller can choose the new theme without listing first.
 */
const createdFolder = openedFolder.extend({ id })

export const theme = {
  'themes.list': request(nothing, z.array(ThemeListEntrySchema)),
  'themes.getActive': request(nothing, ActiveThemePayloadSchema),
  /** Empty or 'default' for the built-in look. */
  'themes.setActive': request(id, done.extend({ id })),
  'themes.create': request(z.string().optional(), createdFolder),
  'themes.import': request(nothing, ThemeListEntrySchema),
  'themes.delete': request(id, done),
  /** One theme's folder, or the folder of all. */
  'themes.openFolder': request(id.optional(), openedFolder),
  'themes.download': request(
    PackCatalogDownloadRequestSchema.extend({ name: z.string().optional() }),
    ThemeListEntrySchema,
  ),

  'themes.activeChanged': event(ActiveThemePayloadSchema),
}
