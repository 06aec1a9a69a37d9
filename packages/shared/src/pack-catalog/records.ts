/*
 * Describes the entries of the pack catalogue, the requests to list and download them, and the
 * progress of a download. The catalogId ties a download and its progress to an entry.
 */
import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { PACK_CATALOG_TYPES } from './types.ts'

const PackCatalogTypeSchema = z.enum(PACK_CATALOG_TYPES)

export const PackCatalogEntrySchema = z.object({
  catalogId: z.string(),
  type: PackCatalogTypeSchema,
  name: z.string(),
  downloadUrl: z.string(),
  /** 0 when unknown. */
  sizeBytes: z.number(),
  imageUrl: z.string().optional(),
})
export type PackCatalogEntry = z.infer<typeof PackCatalogEntrySchema>

export const PackCatalogListRequestSchema = z.object({
  type: PackCatalogTypeSchema.optional(),
})

/**
 * The addresses must parse as URLs here, while an entry holds plain strings: an entry can pass the
 * list and still be refused as a download.
 */
export const PackCatalogDownloadRequestSchema = z.object({
  catalogId: filledText,
  downloadUrl: z.url(),
  imageUrl: z.url().optional(),
  /** What the catalogue calls it. */
  name: z.string().optional(),
})
export type PackCatalogDownloadRequest = z.infer<typeof PackCatalogDownloadRequestSchema>

export const PackDownloadProgressSchema = z.object({
  catalogId: z.string(),
  progress: z.number(),
  message: z.string().optional(),
})
