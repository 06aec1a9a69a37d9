import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { useEffect } from 'react'
import { ChoiceRow, SettingsGroup } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ExtensionActions, ExtensionKind, InstalledExtension } from '../store/extension-kind.ts'
import { useActiveUiTheme } from './active-theme.ts'
import {
  createUiThemeFromTemplate,
  deleteUiTheme,
  downloadUiTheme,
  importUiTheme,
  openUiThemeFolder,
  refreshThemes,
  setActiveUiTheme,
  useFreshThemes,
  useInstalledThemes,
} from './manage-themes.ts'

/** Themes in the settings page "Extensions". */
export const themeKind: ExtensionKind = {
  category: 'extensions.themes',
  label: 'extensions.themeLabel',
  icon: 'client-settings',
  folderTitle: 'extensions.openThemeFolderTitle',
  openFolder: () => openUiThemeFolder(),
  Block: ActiveTheme,
  useInstalled,
  async refresh() {
    await refreshThemes()
    // People who edit the theme that they wear want to see it. One that is away for now stays chosen.
    const { id } = useActiveUiTheme.getState()
    if (id) await setActiveUiTheme(id)
  },
  download: downloadUiTheme,
  noneOnline: 'extensions.themeEmpty',
}

function ActiveTheme({ actions }: { actions: ExtensionActions }) {
  const t = useT()
  const { themes } = useInstalledThemes()
  const { id: activeId } = useActiveUiTheme()
  const button = (label: TextKey, failed: TextKey, work: () => unknown) => (
    <button
      type="button"
      // Disabled, it would lose the keyboard, which people expect here when the dialog that it opens has closed.
      aria-disabled={actions.isBusy(label)}
      onClick={() => actions.isBusy(label) || actions.run(label, failed, work)}
    >
      {t(label)}
    </button>
  )
  return (
    <SettingsGroup>
      <ChoiceRow
        label={t('extensions.activeTheme')}
        hint={t('extensions.themesHint')}
        value={activeId}
        options={[['', t('extensions.themeDefault')], ...themes.map(({ id, name }) => [id, name] as const)]}
        onChange={(id) => actions.run('theme-choice', failureOf(id), () => setActiveUiTheme(id))}
      />
      <div className="wide buttons">
        {button(
          'extensions.themeCreateFromTemplate',
          'extensions.themeCreateFailed',
          createUiThemeFromTemplate,
        )}
        {button('extensions.importAction', 'extensions.themeImportFailed', importUiTheme)}
        {/* The last one, since it comes and goes: the others stay where people press them. */}
        {activeId &&
          button('common.deactivate', 'extensions.themeDeactivateFailed', () => setActiveUiTheme(''))}
      </div>
    </SettingsGroup>
  )
}

const failureOf = (id: string): TextKey =>
  id ? 'extensions.themeActivateFailed' : 'extensions.themeDeactivateFailed'

function useInstalled(actions: ExtensionActions): InstalledExtension[] {
  const t = useT()
  const { themes } = useInstalledThemes()
  const { id: activeId } = useActiveUiTheme()
  useFreshThemes()
  useEffect(() => {
    actions.run('themes', 'extensions.themesLoadFailed', refreshThemes)
  }, [])

  const detailsOf = ({ version, colorScheme }: ThemeListEntry) => [
    version && `v${version}`,
    colorScheme &&
      t(colorScheme === 'light' ? 'settings.application.themeLight' : 'settings.application.themeDark'),
  ]
  return themes.map((theme) => {
    const isActive = theme.id === activeId
    const next = isActive ? '' : theme.id
    return {
      ...theme,
      isActive,
      details: detailsOf(theme)
        .map((detail) => detail && ` · ${detail}`)
        .join(''),
      buttons: [
        {
          id: 'switch',
          label: isActive ? 'common.deactivate' : 'extensions.activate',
          failed: failureOf(next),
          press: () => setActiveUiTheme(next),
        },
        {
          label: 'extensions.openThemeFolder',
          failed: 'extensions.openFolderFailed',
          always: true,
          press: () => openUiThemeFolder(theme.id),
        },
        {
          label: 'extensions.uninstall',
          failed: 'extensions.uninstallFailed',
          press: () => deleteUiTheme(theme),
        },
      ],
    }
  })
}
