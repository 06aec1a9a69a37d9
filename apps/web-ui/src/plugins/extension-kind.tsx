import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { useEffect } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type {
  ExtensionActions,
  ExtensionButton,
  ExtensionKind,
  InstalledExtension,
} from '../store/extension-kind.ts'
import { changeFence, installPluginFrom, switchPlugin, uninstallPlugin } from './manage-plugins.ts'

const refresh = () => useClientStore.getState().refreshPlugins()

/** Plugins in the settings page "Extensions". */
export const pluginKind: ExtensionKind = {
  category: 'extensions.plugins',
  label: 'extensions.pluginLabel',
  icon: 'client-settings',
  folderTitle: 'extensions.openFolderTitle',
  openFolder: () => brondalInvoke('soundPacks.openFolder'),
  Block: InstallPlugin,
  useInstalled,
  refresh,
  isInstalled,
  download: ({ catalogId, downloadUrl, name }) =>
    brondalInvoke('plugins.installFromCatalog', { catalogId, downloadUrl, name }),
}

function InstallPlugin({ actions }: { actions: ExtensionActions }) {
  const t = useT()
  const isBusy = actions.isBusy('plugin-install')
  const install = (kind: 'zip' | 'folder') =>
    isBusy || actions.run('plugin-install', 'extensions.pluginInstallFailed', () => installPluginFrom(kind))
  return (
    <SettingsGroup>
      <SettingsRow label={t('extensions.plugins')} hint={t('extensions.pluginsHint')}>
        {/* Disabled, they would lose the keyboard to the dialog that they open. */}
        <button type="button" aria-disabled={isBusy} onClick={() => install('zip')}>
          {t('extensions.installZipButton')}
        </button>
        <button type="button" aria-disabled={isBusy} onClick={() => install('folder')}>
          {t('extensions.installFolderButton')}
        </button>
      </SettingsRow>
    </SettingsGroup>
  )
}

function useInstalled(actions: ExtensionActions): InstalledExtension[] {
  const t = useT()
  const plugins = useClientStore((state) => state.plugins)
  useEffect(() => {
    actions.run('plugins', 'extensions.pluginsLoadFailed', refresh)
    return brondalOn('plugins.changed', (plugins) => useClientStore.setState({ plugins }))
  }, [])

  return plugins.map((plugin) => {
    const { id, name, version, description, enabled, problem, refused, isUnfenced } = plugin
    return {
      id,
      name,
      description,
      details: [` · v${version}`, description && ` · ${description}`].filter(Boolean).join(''),
      notes: [
        problem && t('plugins.notRunning', { reason: problem }),
        isUnfenced && t('plugins.isUnfenced'),
        ...refused.map(({ kind, resource }) => t(`plugins.refused.${kind}`, { resource })),
      ].filter((note) => typeof note === 'string'),
      isActive: enabled,
      buttons: buttonsOf(plugin),
    }
  })
}

function buttonsOf(plugin: PluginListEntry): ExtensionButton[] {
  const { enabled, refused, isUnfenced } = plugin
  const failed = 'extensions.pluginActionFailed'
  return [
    {
      id: 'switch',
      label: enabled ? 'common.deactivate' : 'extensions.activate',
      failed,
      press: () => switchPlugin(plugin),
    },
    ...(refused.length > 0 || isUnfenced
      ? [
          {
            id: 'fence',
            label: isUnfenced ? 'plugins.confine' : 'plugins.allow',
            failed,
            press: () => changeFence(plugin),
          } as const,
        ]
      : []),
    {
      label: 'extensions.uninstall',
      failed: 'extensions.uninstallFailed',
      press: () => uninstallPlugin(plugin),
    },
  ]
}

/** The catalogue knows plugins by their names, and some of those are ids. */
function isInstalled({ name }: PackCatalogEntry, installed: InstalledExtension[]): boolean {
  const wanted = plain(name)
  return (
    installed.some((plugin) => plain(plugin.name) === wanted) ||
    installed.some(({ id }) => [wanted, wanted.replace(/\s+/g, '')].includes(plain(id)))
  )
}

const plain = (text: string) => text.trim().toLowerCase()
