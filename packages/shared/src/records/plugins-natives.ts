import { z } from 'zod'
import { isValidPluginId } from '../plugins/manifest.ts'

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

export const NativeStatusSchema = z.object({
  connection: z.boolean(),
  dns: z.boolean(),
  ppt: z.boolean(),
  crashHandler: z.boolean(),
  portaudio: z.boolean().optional(),
  connectionUsable: z.boolean().optional(),
  audioUsable: z.boolean().optional(),
  abi: z.number().optional(),
  /** The connection module's path, or 'unavailable'. */
  path: z.string(),
})
export type NativeStatus = z.infer<typeof NativeStatusSchema>
