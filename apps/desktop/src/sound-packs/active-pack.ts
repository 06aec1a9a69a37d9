import { join } from 'node:path'
import type { ActiveSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { z } from 'zod'
import { Failure } from '../i18n/failure.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { listImported } from './installed.ts'
import { BUNDLED_PACK_IDS, exists, isSafePackId, packsFolder } from './pack-files.ts'

const DEFAULT_PACK = 'speech'

/** Packs that came with the application once, and can be downloaded now. */
const LEGACY_PACK_ALIASES = new Map([
  ['brd2', 'imported-brd2'],
  ['military-english', 'imported-military-english'],
  ['military_english', 'imported-military-english'],
  ['military', 'imported-military-english'],
])

const ActiveSoundPackFileSchema = z.object({
  id: z.string().trim().catch(''),
  catalogId: z.string().trim().min(1).optional().catch(undefined),
  updatedAt: z.number().optional().catch(undefined),
})

/** The pack that people have chosen. The choice stays when the pack is gone: it may come back. */
export function createActivePack(settingsFolder: string) {
  const path = join(settingsFolder, 'active-soundpack.json')
  const file = readJsonFile(path)
  let stored = file.ok ? ActiveSoundPackFileSchema.safeParse(file.data).data : undefined

  /** An available pack that stands for this id: people may have had it under another one. */
  async function resolveAvailablePackId(id: string): Promise<string | undefined> {
    if (await isPackAvailable(id)) return id
    const alias = LEGACY_PACK_ALIASES.get(id)
    if (alias && (await isPackAvailable(alias))) return alias
    const packs = await listImported()
    const sameEntry = stored?.catalogId && packs.find(({ catalogId }) => catalogId === stored?.catalogId)
    return (sameEntry || packs.find((pack) => withoutPrefix(pack.id) === withoutPrefix(id)))?.id
  }

  async function setActivePackId(asked: string): Promise<string> {
    const wanted = asked.trim() || DEFAULT_PACK
    if (!isSafePackId(wanted)) throw new Failure('soundpack.invalidId')
    const id = (await resolveAvailablePackId(wanted)) ?? wanted
    const catalogId = (await listImported()).find((pack) => pack.id === id)?.catalogId
    stored = { id, catalogId, updatedAt: Date.now() }
    await saveJson(path, stored, { pretty: true })
    return id
  }

  return {
    setActivePackId,
    async readActivePack(): Promise<ActiveSoundPack> {
      if (!stored) return { id: DEFAULT_PACK, persisted: false }
      const { catalogId, updatedAt } = stored
      const chosen = isSafePackId(stored.id) ? stored.id : DEFAULT_PACK
      const id = (await resolveAvailablePackId(chosen)) ?? chosen
      if (id !== stored.id) await setActivePackId(id)
      return { id, persisted: true, catalogId, updatedAt }
    },
  }
}

export const isPackAvailable = async (id: string): Promise<boolean> =>
  isSafePackId(id) && (BUNDLED_PACK_IDS.includes(id) || (await exists(join(packsFolder(), id))))

const withoutPrefix = (id: string) => id.replace(/^imported-/, '')
