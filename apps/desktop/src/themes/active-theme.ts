import { join } from 'node:path'
import type { ActiveThemePayload } from '@brondal/shared/theme/records.ts'
import { z } from 'zod'
import { Failure } from '../i18n/failure.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { getThemeDir, isSafeId, readMeta, readStylesheet } from './theme-files.ts'

const ActiveThemeFileSchema = z.object({ id: z.string().trim().catch('') })

/** The theme that people have chosen. The choice stays when its folder is gone: it may come back. */
export function createActiveTheme(settingsFolder: string) {
  const path = join(settingsFolder, 'active-ui-theme.json')
  const file = readJsonFile(path)
  let stored = file.ok ? ActiveThemeFileSchema.safeParse(file.data).data : undefined

  return {
    readActive: () => ({ id: builtIn(stored?.id ?? ''), persisted: stored !== undefined }),

    /** Empty or 'default' for the built-in look. */
    async setActive(asked: string): Promise<string> {
      const id = builtIn(asked.trim())
      if (id) {
        if (!isSafeId(id)) throw new Failure('theme.invalidId')
        const folder = await getThemeDir(id)
        if (!folder) throw new Failure('theme.notFound', { id })
        // What cannot be worn is no choice.
        await readStylesheet(folder)
      }
      await saveJson(path, { id, updatedAt: Date.now() }, { pretty: true })
      stored = { id }
      return id
    },

    /** Its stylesheet is read anew each time: people edit it, and choose it again to see what has become of it. */
    async getActivePayload(): Promise<ActiveThemePayload> {
      const persisted = stored !== undefined
      const id = builtIn(stored?.id ?? '')
      const folder = await getThemeDir(id)
      if (!folder) return { id: '', css: '', persisted }
      const { name = id, colorScheme } = await readMeta(folder)
      const css = await readStylesheet(folder).catch((error) => {
        console.warn('[theme] not read', id, error)
        return ''
      })
      return { id, name, css, colorScheme, persisted }
    },
  }
}

const builtIn = (id: string) => (id === 'default' ? '' : id)
