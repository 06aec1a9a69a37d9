import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { app } from '@brondal/shell/index.ts'
import { z } from 'zod'
import { compareNames } from '../i18n/compare-names.ts'
import { Failure } from '../i18n/failure.ts'

/** The themes lie here, one folder each. Its name is the theme's id. */
export const themesFolder = () => join(app.getPath('userData'), 'themes')
export const USER_TEMPLATE = '_user_template'

/** A name, and no way to other folders. What begins with a dot is being built or replaced. */
export const isSafeId = (id: string) =>
  id !== '' && id !== USER_TEMPLATE && !id.startsWith('.') && !/\.\.|[/\\:]/.test(id)

const STYLESHEETS = ['theme.css', 'style.css', 'custom.css']
const DESCRIPTIONS = ['theme.json', 'pack.json']
const MOST_BYTES = 1024 ** 2

/** Each field is read for itself: one that makes no sense costs no other. */
const text = z.string().optional().catch(undefined)
const ThemeMetaSchema = z.object({
  name: z.string().trim().min(1).optional().catch(undefined),
  author: text,
  version: text,
  colorScheme: z.enum(['light', 'dark']).optional().catch(undefined),
  catalogId: text,
})
type ThemeMeta = z.infer<typeof ThemeMetaSchema>

export async function getThemeDir(id: string): Promise<string | undefined> {
  const folder = join(themesFolder(), id)
  const found = isSafeId(id) ? await stat(folder).catch(() => undefined) : undefined
  return found?.isDirectory() ? folder : undefined
}

export async function listInstalled(): Promise<ThemeListEntry[]> {
  await mkdir(themesFolder(), { recursive: true })
  const ids = await readdir(themesFolder())
  const themes = await Promise.all(ids.map((id) => discoverTheme(id).catch(() => undefined)))
  return themes.filter((theme) => theme !== undefined).sort((a, b) => compareNames(a.name, b.name))
}

/** The theme that a folder is, if it is one. People change it as they like, so it is read anew each time. */
export async function discoverTheme(id: string): Promise<ThemeListEntry | undefined> {
  const folder = join(themesFolder(), id)
  if (!isSafeId(id) || !(await isThemeFolder(folder))) return undefined
  const { name = id, ...meta } = await readMeta(folder)
  return { id, name, ...meta }
}

/** What describes it is enough: its colours may still be to come. */
export const isThemeFolder = async (folder: string): Promise<boolean> =>
  Boolean(await findFile(folder, [...STYLESHEETS, ...DESCRIPTIONS]))

export async function readStylesheet(folder: string): Promise<string> {
  const file = await findFile(folder, STYLESHEETS)
  if (!file) return ''
  if ((await stat(join(folder, file))).size > MOST_BYTES)
    throw new Failure('theme.tooLarge', { file, size: formatBytes(MOST_BYTES) })
  return readText(join(folder, file))
}

export async function readMeta(folder: string): Promise<ThemeMeta> {
  return ThemeMetaSchema.parse(await readDescription(folder))
}

/** What people have written there stays, in its order. Undefined takes a field away. */
export async function writeMeta(folder: string, fields: Record<string, unknown>): Promise<void> {
  const file = (await findFile(folder, DESCRIPTIONS)) ?? DESCRIPTIONS[0]!
  const description = { ...(await readDescription(folder)), ...fields }
  await writeFile(join(folder, file), `${JSON.stringify(description, null, 2)}\n`)
}

async function readDescription(folder: string): Promise<Record<string, unknown>> {
  const file = await findFile(folder, DESCRIPTIONS)
  if (!file || (await stat(join(folder, file))).size > MOST_BYTES) return {}
  const text = await readText(join(folder, file))
  try {
    return z.record(z.string(), z.unknown()).catch({}).parse(JSON.parse(text))
  } catch {
    return {}
  }
}

async function findFile(folder: string, names: string[]): Promise<string | undefined> {
  for (const name of names) {
    const found = await stat(join(folder, name)).catch(() => undefined)
    if (found?.isFile()) return name
  }
  return undefined
}

/** Some editors put a mark at the beginning, which would spoil the first rule. */
const readText = async (path: string) => (await readFile(path, 'utf8')).replace(/^\uFEFF/, '')
