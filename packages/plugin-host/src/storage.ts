import { closeSync, constants, openSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PluginContext } from './plugin-context.ts'

/** Behind the fence there is no other way to flush a file. */
const WHOLE_AND_FLUSHED = constants.O_WRONLY | constants.O_CREAT | constants.O_TRUNC | (constants.O_SYNC ?? 0)

/** One JSON file in the plugin's folder. At any moment the old or the new one is there, whole. */
export function openStorage(pluginPath: string): PluginContext['storage'] {
  const path = join(pluginPath, 'storage.json')

  function read(): Map<string, unknown> {
    try {
      return new Map(Object.entries(JSON.parse(readFileSync(path, 'utf8'))))
    } catch {
      return new Map()
    }
  }

  function write(text: string): void {
    const unfinished = `${path}.new`
    const file = openSync(unfinished, WHOLE_AND_FLUSHED, 0o600)
    try {
      writeFileSync(file, text)
    } finally {
      closeSync(file)
    }
    renameSync(unfinished, path)
  }

  return {
    get: async (key) => read().get(key),
    async set(key, value) {
      write(JSON.stringify(Object.fromEntries(read().set(key, value)), null, 2))
    },
  }
}
