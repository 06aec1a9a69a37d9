import type { PluginListEntry, PluginManifest } from './records.ts'

export function pluginDeclaresUi({ ui }: Pick<PluginManifest, 'ui'>): boolean {
  return ui !== undefined && ui.openable !== false
}

/** Whether people find it in the menu of the plugins. */
export function pluginShowsInExtrasMenu(
  plugin: Pick<PluginListEntry, 'enabled' | 'ui' | 'canOpenUi'>,
): boolean {
  return plugin.enabled && (pluginDeclaresUi(plugin) || plugin.canOpenUi)
}
