import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { isValidPluginId } from './plugin-id.ts'

export const PluginCatalogInstallRequestSchema = z.object({
  catalogId: filledText,
  downloadUrl: z.url(),
  name: z.string().optional(),
})
export type PluginCatalogInstallRequest = z.infer<typeof PluginCatalogInstallRequestSchema>

/** Strangers write manifests. */
const textUpTo = (length: number) => z.string().transform((text) => text.slice(0, length))

const PluginUiSchema = z.object({
  openable: z.boolean().optional(),
  /** Opened by the client when the plugin has no function of its own for it. */
  mainWindowUrl: textUpTo(2000).optional(),
})

export const PluginManifestSchema = z.object({
  id: z.string().refine(isValidPluginId, 'Ungültige Plugin-ID'),
  name: textUpTo(100),
  version: textUpTo(50),
  description: textUpTo(500).optional(),
  permissions: z.array(z.string()),
  /** Path of the plugin's module inside its folder. */
  entry: z.string(),
  ui: PluginUiSchema.optional(),
})
export type PluginManifest = z.infer<typeof PluginManifestSchema>

/** What the fence around a plugin's process has refused it. */
export const PluginRefusalSchema = z.object({
  kind: z.enum(['read', 'write', 'program', 'process', 'socket']),
  /** A path, or the name of a program or function. */
  resource: z.string(),
})
export type PluginRefusal = z.infer<typeof PluginRefusalSchema>

export const PluginListEntrySchema = PluginManifestSchema.extend({
  enabled: z.boolean(),
  /** The plugin's folder. */
  path: z.string(),
  running: z.boolean(),
  canOpenUi: z.boolean(),
  /** Why it isn't running although it is enabled, for people to read. */
  problem: z.string().optional(),
  /** The first few since its last start. */
  refused: z.array(PluginRefusalSchema),
  /** It runs without the fence: people have allowed it all that they can do themselves. */
  isUnfenced: z.boolean(),
})
export type PluginListEntry = z.infer<typeof PluginListEntrySchema>

export const PluginFenceRequestSchema = z.object({ id: z.string(), isUnfenced: z.boolean() })

export const PluginOpenUiResultSchema = z.object({
  ok: z.literal(true),
  /** Present when the plugin's module opened nothing itself. */
  mainWindowUrl: z.string().optional(),
})
export type PluginOpenUiResult = z.infer<typeof PluginOpenUiResultSchema>
