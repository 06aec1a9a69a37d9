/*
 * Adds, chooses and deletes themes, with the choice kept by one active-theme object bound to the
 * settings folder. A new theme is made first and chosen only once that has worked, so a failed
 * import or download leaves the choice as it was.
 */
import { rm } from 'node:fs/promises'
import type { PackCatalogDownloadRequest } from '@brondal/shared/pack-catalog/records.ts'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { keptForApplication } from '../application/kept.ts'
import { Failure } from '../i18n/failure.ts'
import { createActiveTheme } from './active-theme.ts'
import { createFromTemplate } from './create.ts'
import { downloadTheme, findInstalled, importTheme } from './import.ts'
import { getThemeDir, listInstalled } from './theme-files.ts'

/** All that becomes of themes. Only the chosen one is remembered: the rest is read from the folders each time. */
export function createThemeService(settingsFolder: string) {
  const { readActive, setActive, getActivePayload } = createActiveTheme(settingsFolder)

  /** People want to see what they have just added. */
  async function worn(adding: Promise<ThemeListEntry>): Promise<ThemeListEntry> {
    const theme = await adding
    await setActive(theme.id)
    return theme
  }

  return {
    setActive,
    getActivePayload,
    listInstalled,
    createFromTemplate: (name: string) => worn(createFromTemplate(name)),
    // What is installed already is given back without being chosen. Only a fresh import goes
    // through worn.
    importPath: async (path: string) => (await findInstalled(path)) ?? worn(importTheme(path)),
    downloadFromUrl: (request: PackCatalogDownloadRequest, progress: (fraction: number) => void) =>
      worn(downloadTheme(request, progress)),

    async deleteTheme(id: string) {
      const folder = await getThemeDir(id)
      // An id that isSafeId refuses, such as '' or '..', ends here too, before the recursive
      // removal.
      if (!folder) throw new Failure('theme.notFound', { id })
      await rm(folder, { recursive: true })
      // Only after the removal, so that a folder that could not be removed stays chosen.
      if (readActive().id === id) await setActive('')
    },
  }
}

export const themesOf = keptForApplication(({ settingsFolder }) => createThemeService(settingsFolder))
