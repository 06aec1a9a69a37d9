import { z } from 'zod'
import { event, request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  PluginCatalogInstallRequestSchema,
  PluginFenceRequestSchema,
  PluginListEntrySchema,
  PluginOpenUiResultSchema,
} from './records.ts'

const id = z.string()
const path = z.string()
const list = z.array(PluginListEntrySchema)

export const plugins = {
  'plugins.list': request(nothing, list),
  'plugins.enable': request(id, list),
  'plugins.disable': request(id, list),
  'plugins.install': request(path, list),
  'plugins.uninstall': request(id, list),
  'plugins.installFromCatalog': request(PluginCatalogInstallRequestSchema, list),
  /** Starts it anew, with or without the fence. Holds until the next install. */
  'plugins.setFence': request(PluginFenceRequestSchema, list),
  'plugins.openUi': request(id, PluginOpenUiResultSchema),

  'plugins.changed': event(list),
}
