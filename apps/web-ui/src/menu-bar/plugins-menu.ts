import { pluginShowsInExtrasMenu } from '@brondal/shared/plugins/manifest.ts'
import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { type AppMenuItem, asks, entry } from '../menus/menu.ts'
import type { MenuState } from './menu-state.ts'

/** The windows of all plugins that have one. */
export function pluginsMenu({ t, plugins }: MenuState): AppMenuItem {
  const shown = plugins.filter(pluginShowsInExtrasMenu)
  return entry('plugins', t('menu.extras.plugins'), 'plugins', {
    needs: 'plugins.openUi',
    children: [
      shown.length > 0
        ? shown.map((plugin) => pluginEntry(plugin, t))
        : [{ id: 'plugins-empty', label: t('menu.extras.pluginsEmpty'), disabled: true }],
    ],
  })
}

function pluginEntry({ id, name, canOpenUi }: PluginListEntry, t: MenuState['t']): AppMenuItem {
  const item = { id: `plugin-${id}`, label: name }
  return canOpenUi
    ? { ...item, ...asks('plugins.openUi', id) }
    : { ...item, label: t('menu.extras.pluginsNoUi', { name }), disabled: true }
}
