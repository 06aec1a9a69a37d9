import { readdir, rm } from 'node:fs/promises'
import { basename, extname, join, relative, sep } from 'node:path'
import type { PackCatalogDownloadRequest } from '@brondal/shared/pack-catalog/records.ts'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { copyFolder, downloadFile, findChosenFolder, unpackArchive } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { installTheme } from './install.ts'
import {
  discoverTheme,
  getThemeDir,
  isThemeFolder,
  readMeta,
  readStylesheet,
  themesFolder,
} from './theme-files.ts'

const KINDS = { markers: ['.css', '.json'], archives: ['.zip', ''], refusal: 'theme.unsupported' } as const
/** How many folders around a theme an archive may have. */
const DEEPEST = 3

/** The theme that this belongs to, if it lies among them already. */
export async function findInstalled(path: string): Promise<ThemeListEntry | undefined> {
  const [id = ''] = relative(themesFolder(), path).split(sep)
  if (!(await getThemeDir(id))) return undefined
  const theme = await discoverTheme(id)
  if (!theme) throw new Failure('theme.filesMissing')
  return theme
}

/** Makes a theme of a folder, of one of its files, or of an archive. */
export async function importTheme(path: string): Promise<ThemeListEntry> {
  const folder = await findChosenFolder(path, KINDS)
  return installTheme(async (workplace) => {
    const target = join(workplace, 'theme')
    if (!folder) {
      await unpackArchive(path, target)
      return readTheme(target, basename(path, extname(path)))
    }
    // It may lie among much else: that is seen before anything is copied.
    const theme = await readTheme(folder)
    await copyFolder(theme.folder, target)
    return { ...theme, folder: target }
  })
}

/** A theme of the catalogue has the name that people have seen there. */
export function downloadTheme(
  { catalogId, downloadUrl, name = catalogId }: PackCatalogDownloadRequest,
  progress: (fraction: number) => void,
): Promise<ThemeListEntry> {
  return installTheme(async (workplace) => {
    const archive = await downloadFile(downloadUrl, { folder: workplace, progress })
    await unpackArchive(archive, join(workplace, 'source'))
    await rm(archive)
    const { folder, meta } = await readTheme(join(workplace, 'source'))
    return { folder, meta: { ...meta, name, catalogId } }
  })
}

/** The theme within a folder, and what it is called when it doesn't say so itself. */
async function readTheme(source: string, name = basename(source)) {
  const folder = await findThemeRoot(source)
  if (!(await isThemeFolder(folder))) throw new Failure('theme.notATheme')
  // Better now than when people choose it.
  await readStylesheet(folder)
  const meta = await readMeta(folder)
  return {
    folder,
    meta: {
      name: meta.name ?? (folder === source ? name : basename(folder)),
      author: meta.author ?? '',
      version: meta.version ?? '1.0',
      colorScheme: meta.colorScheme ?? 'dark',
    },
  }
}

/** Archives often hold a folder that holds the theme. */
async function findThemeRoot(start: string): Promise<string> {
  let folder = start
  for (let depth = 0; depth < DEEPEST && !(await isThemeFolder(folder)); depth++) {
    const within = (await readdir(folder, { withFileTypes: true })).filter(
      // macOS adds shadows of all files to archives.
      (entry) => entry.isDirectory() && entry.name !== '__MACOSX',
    )
    if (within.length !== 1) return start
    folder = join(folder, within[0]!.name)
  }
  return (await isThemeFolder(folder)) ? folder : start
}
