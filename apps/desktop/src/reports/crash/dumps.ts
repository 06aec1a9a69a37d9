import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { readFile, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { newestFirst } from '../../files/newest-first.ts'
import { withoutNames } from './nameless-dump.ts'

const KEPT_DUMPS = 5

export const crashDumpDirectory = () => path.join(app.getPath('userData'), 'crash_dumps')

/** Takes a dump of Chromium in among ours: the next start would delete it. Answers its new place. */
export function adoptDump(dump: string): string {
  const folder = crashDumpDirectory()
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const now = new Date().toISOString().replace(/[:.]/g, '-')
  const adopted = path.join(folder, `chromium-${now}-${process.pid}.dmp`)
  // Chromium may keep it on another disk.
  copyFileSync(dump, adopted)
  rmSync(dump)
  return adopted
}

/** Before anybody sees a dump or sends it. */
export async function takeNamesOut(dump: string, folders: readonly string[]): Promise<void> {
  if (!existsSync(dump)) return
  await writeFile(dump, withoutNames(await readFile(dump), folders))
}

/** People may have put something of their own beside them. */
export async function forgetOldDumps(folder: string): Promise<void> {
  const old = newestFirst(dumpsIn(folder)).slice(KEPT_DUMPS)
  await Promise.all(old.map((file) => rm(file, { force: true })))
}

export const hasDumpSince = (folder: string, time: number) =>
  dumpsIn(folder).some((file) => (statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0) >= time)

function dumpsIn(folder: string): string[] {
  if (!existsSync(folder)) return []
  const entries = readdirSync(folder, { withFileTypes: true })
  return entries.filter((entry) => entry.isFile()).map(({ name }) => path.join(folder, name))
}
