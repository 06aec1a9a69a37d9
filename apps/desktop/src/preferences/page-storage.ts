import { readFileSync, rmSync } from 'node:fs'
import { appendFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import type { Application } from '../application/application.ts'
import { keptForApplication } from '../application/kept.ts'
import { temporaryPathFor } from '../settings/temporary-files.ts'

/** What the pages have stored, by key. null: it was removed. */
type Stored = [key: string, text: string | null]

/** Some texts are long and change all evening, and only the last of each counts. */
const TIDIED_UP_AFTER_CHARACTERS = 4_000_000
const OWNER_ONLY = { mode: 0o600 }

const pathIn = (settingsFolder: string) => join(settingsFolder, 'page-storage.jsonl')
const lineOf = (stored: Stored) => `${JSON.stringify(stored)}\n`

/**
 * Chromium writes down what the pages store up to a minute later, and knows nothing of it when it is killed before. So
 * it stands here as well, until a run has ended in order.
 */
export const pageStorageOf = keptForApplication(({ settingsFolder, atEnd }: Application) => {
  const path = pathIn(settingsFolder)
  const texts = readTexts(path)
  let characters = 0
  let written = Promise.resolve()
  atEnd(() => written)
  // When people log out, the display may go first, and Chromium with it.
  app.once('chromium-ended', () => rmSync(path, { force: true }))

  async function write(line: string): Promise<void> {
    characters += line.length
    if (characters < TIDIED_UP_AFTER_CHARACTERS) return appendFile(path, line, OWNER_ONLY)
    const temporary = temporaryPathFor(path)
    await writeFile(temporary, [...texts].map(lineOf).join(''), OWNER_ONLY)
    await rename(temporary, path)
    characters = 0
  }

  return {
    add({ key, text }: { key: string; text: string | null }): void {
      texts.set(key, text)
      written = written
        .then(() => write(lineOf([key, text])))
        .catch((error) => console.warn('[settings] only Chromium keeps what a page has stored:', error))
    },
  }
})

/** What Chromium may lack of the last run, for the bridge of the first page. Empty when it ended in order. */
export function readUnsavedStorage(settingsFolder: string): string {
  const texts = [...readTexts(pathIn(settingsFolder))]
  return texts.length > 0 ? JSON.stringify({ run: crypto.randomUUID(), texts }) : ''
}

function readTexts(path: string): Map<string, string | null> {
  const texts = new Map<string, string | null>()
  for (const line of readLines(path)) {
    try {
      const [key, text]: Stored = JSON.parse(line)
      texts.set(key, text)
    } catch {
      // The last one was cut off.
    }
  }
  return texts
}

function readLines(path: string): string[] {
  try {
    return readFileSync(path, 'utf8').split('\n').filter(Boolean)
  } catch {
    return []
  }
}
