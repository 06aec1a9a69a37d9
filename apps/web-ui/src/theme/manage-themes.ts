import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { useEffect } from 'react'
import { create } from 'zustand'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'
import { requestTextInput } from '../text-input/request.ts'

export const useInstalledThemes = create(() => ({ themes: [] as readonly ThemeListEntry[] }))

let newest: object

export async function refreshThemes(): Promise<void> {
  const question = {}
  newest = question
  const themes = await brondalInvoke('themes.list')
  if (newest === question) useInstalledThemes.setState({ themes })
}

/** People change their themes in their file manager, too, and in other windows. */
export function useFreshThemes(): void {
  useEffect(() => {
    const refresh = () => refreshThemes().catch(console.warn)
    const closing = new AbortController()
    window.addEventListener('focus', refresh, closing)
    const stop = brondalOn('themes.activeChanged', refresh)
    return () => {
      closing.abort()
      stop()
    }
  }, [])
}

/** Every window hears of it, and changes at once. */
export const setActiveUiTheme = (id: string) => brondalInvoke('themes.setActive', id)

/** Asks for the name of a theme that looks like the program itself. Its folder opens, for people to change it. */
export async function createUiThemeFromTemplate(): Promise<void> {
  const name = await requestTextInput({
    title: t('extensions.themeCreateTitle'),
    label: t('extensions.themeCreatePrompt'),
    initialValue: t('extensions.themeCreateDefault'),
    maxLength: 60,
    allowEmpty: true,
  })
  if (name === null) return
  await brondalInvoke('themes.create', name.trim())
  await refreshThemes()
}

export async function importUiTheme(): Promise<void> {
  await brondalInvoke('themes.import')
  await refreshThemes()
}

export async function downloadUiTheme(entry: PackCatalogEntry): Promise<void> {
  const { catalogId, downloadUrl, name } = entry
  await brondalInvoke('themes.download', { catalogId, downloadUrl, name })
  await refreshThemes()
}

export async function deleteUiTheme({ id, name }: ThemeListEntry): Promise<void> {
  const question = t('extensions.confirmUninstallTheme', { name })
  if (!(await askToConfirm({ question, act: t('extensions.uninstall') }))) return
  await brondalInvoke('themes.delete', id)
  await refreshThemes()
}

/** The folder of one theme, or that of all. */
export const openUiThemeFolder = (id?: string) => brondalInvoke('themes.openFolder', id)
