import { createWriteStream, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import type { Application } from '../application/application.ts'
import { keptForApplication } from '../application/kept.ts'

/** null: it was removed. */
type Stored = { key: string; text: string | null }

const pathIn = (settingsFolder: string) => join(settingsFolder, 'page-storage.jsonl')

/**
 * Chromium writes down what the pages store up to a minute later, and knows nothing of it when it is killed before. So
 * it stands here as well, until a run has ended in order.
 */
export const pageStorageOf = keptForApplication(({ settingsFolder, atEnd }: Application) => {
  const path = pathIn(settingsFolder)
  const file = createWriteStream(path, { flags: 'a', mode: 0o600 })
  file.on('error', (error) => console.warn('[settings] what pages store is only kept by Chromium:', error))
  let isLost = false
  app.once('chromium-lost', () => {
    isLost = true
  })
  atEnd(async () => {
    if (!isLost) await rm(path, { force: true })
  })
  return { add: (stored: Stored) => void file.write(`${JSON.stringify(stored)}\n`) }
})

/** What Chromium may lack of the last run, for the bridge of the first page. Empty when it ended in order. */
export function readUnsavedStorage(settingsFolder: string): string {
  const texts = new Map<string, string | null>()
  for (const line of readLines(pathIn(settingsFolder))) {
    try {
      const { key, text }: Stored = JSON.parse(line)
      texts.set(key, text)
    } catch {
      // The last one was cut off.
    }
  }
  return texts.size > 0 ? JSON.stringify({ run: crypto.randomUUID(), texts: [...texts] }) : ''
}

function readLines(path: string): string[] {
  try {
    return readFileSync(path, 'utf8').split('\n').filter(Boolean)
  } catch {
    return []
  }
}
