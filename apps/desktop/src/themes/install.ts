import { randomUUID } from 'node:crypto'
import { mkdir, readdir, rm, rmdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { makeOwnFolder, replaceFolder } from '../catalogue/contract.ts'
import { Failure } from '../i18n/failure.ts'
import { freeName } from '../i18n/free-name.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { discoverTheme, listInstalled, themesFolder, writeMeta } from './theme-files.ts'

/** Such a folder is no theme yet. */
const UNFINISHED = '.new-'
const LONGEST_NAME = 60

/** What `build` has made: a whole theme, and what is to be noted of it. */
type Built = { folder: string; meta: { name: string } & Record<string, unknown> }

/** A theme grows in a folder beside the others, and is one of them only when it is whole. */
export async function installTheme(build: (workplace: string) => Promise<Built>): Promise<ThemeListEntry> {
  const workplace = join(themesFolder(), `${UNFINISHED}${randomUUID()}`)
  try {
    await mkdir(workplace, { recursive: true })
    const { folder, meta } = await build(workplace)
    const others = (await listInstalled()).map(({ name }) => name)
    const name = freeName(meta.name.slice(0, LONGEST_NAME), others)
    const id = await makeOwnFolder(themesFolder(), name, { prefix: 'theme', longest: 48, nameless: 'theme' })
    const place = join(themesFolder(), id)
    try {
      await writeMeta(folder, { id, ...meta, name, format: 'css-vars' })
      await replaceFolder(folder, place)
    } catch (error) {
      await rmdir(place).catch(() => {})
      throw error
    }
    return (await discoverTheme(id))!
  } catch (error) {
    if (!(error as NodeJS.ErrnoException).syscall) throw error
    throw new Failure('theme.notSaved', { reason: reasonOf(error) }, { cause: error })
  } finally {
    await rm(workplace, { recursive: true, force: true }).catch(console.warn)
  }
}

/** The program may have ended while one of them grew. */
export async function removeCutOffThemes(): Promise<void> {
  const names = await readdir(themesFolder()).catch(() => [])
  const cutOff = names.filter((name) => name.startsWith(UNFINISHED))
  await Promise.all(cutOff.map((name) => rm(join(themesFolder(), name), { recursive: true, force: true })))
}
