/*
 * Finds the changelog text to show. A list of possible paths is built from the platform, the
 * language and three base folders, best first, and the first file that can be read wins. If none
 * can, a translated message takes its place.
 */
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { app } from '@brondal/shell/index.ts'
import { getAppLocale, t } from '../i18n/app-locale.ts'

/** The changes of each version, in German or English. */
export function getChangelog(): string {
  const installRoot = dirname(app.getResourcesPath())
  const places = { installRoot, program: dirname(app.getPath('exe')), application: app.getAppPath() }
  const texts = changelogFiles(process.platform, getAppLocale(), places).map(readText)
  // Compares with undefined, so an empty file still counts as found.
  return texts.find((text) => text !== undefined) ?? t('changelog.missing')
}

type ChangelogPlaces = { installRoot: string; program: string; application: string }

/** The best one first. */
export function changelogFiles(platform: string, language: string, places: ChangelogPlaces): string[] {
  const { installRoot, program, application } = places
  // Any platform but these two, such as win32 or freebsd, gets the windows file.
  const system = { linux: 'linux', darwin: 'macos' }[platform] ?? 'windows'
  const names = [...(language === 'de' ? [`${system}.de.txt`] : []), `${system}.en.txt`]
  const folders = [
    join(installRoot, 'resources/changelog'),
    join(installRoot, 'changelog'),
    join(program, 'resources/changelog'),
    join(program, 'changelog'),
    join(application, 'github/changelog'),
    join(installRoot, 'github/changelog'),
  ]
  // Names vary slowest: German is tried in all six folders before English in the first. On a
  // German Linux that makes 12 paths, then 4 general ones and the last resort, 17 in all.
  return [
    ...names.flatMap((name) => folders.map((folder) => join(folder, name))),
    ...[installRoot, join(installRoot, 'resources'), program, application].map((folder) =>
      join(folder, 'ChangeLog.txt'),
    ),
    join(installRoot, 'github/changelog/windows.en.txt'),
  ]
}

function readText(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return undefined
  }
}
