import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { isValidPluginId } from './manifest.ts'

export const PluginCatalogInstallRequestSchema = z.object({
  catalogId: filledText,
  downloadUrl: z.url(),
  name: z.string().optional(),
})
export type PluginCatalogInstallRequest = z.infer<typeof PluginCatalogInstallRequestSchema>

export const PluginUiSchema = z.object({
  openable: z.boolean().optional(),
  /** Opened by the client when the plugin has no function of its own for it. */
  mainWindowUrl: z.string().optional(),
})
export type PluginUi = z.infer<typeof PluginUiSchema>

export const PluginManifestSchema = z.object({
  id: z.string().refine(isValidPluginId, 'Ungültige Plugin-ID'),
  name: z.string(),
  version: z.string(),
  description: z.string().optional(),
  permissions: z.array(z.string()),
  /** Path of the plugin's module inside its folder. */
  entry: z.string(),
  ui: PluginUiSchema.optional(),
})
export type PluginManifest = z.infer<typeof PluginManifestSchema>

export const PluginListEntrySchema = PluginManifestSchema.extend({
  enabled: z.boolean(),
  /** The plugin's folder. */
  path: z.string(),
  running: z.boolean(),
  canOpenUi: z.boolean(),
})
export type PluginListEntry = z.infer<typeof PluginListEntrySchema>

export const PluginOpenUiResultSchema = z.object({
  ok: z.literal(true),
  /** Present when the plugin's module opened nothing itself. */
  mainWindowUrl: z.string().optional(),
})
export type PluginOpenUiResult = z.infer<typeof PluginOpenUiResultSchema>
