import { join } from 'node:path'
import { keptForApplication } from '../application/kept.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { TabRegistry } from './registry.ts'

const LONGEST_QUIT_MESSAGE = 255

const fileOf = keptForApplication(
  ({ settingsFolder }) =>
    new StoredPreferences<{ quitMessage: unknown }>(join(settingsFolder, 'connection-prefs.json'), {
      quitMessage: '',
    }),
)

/** What people leave their servers with. */
export function getQuitMessage({ application }: TabRegistry): string {
  const { quitMessage } = fileOf(application).get()
  return typeof quitMessage === 'string' ? quitMessage.slice(0, LONGEST_QUIT_MESSAGE) : ''
}

export async function setQuitMessage(registry: TabRegistry, message: string): Promise<string> {
  const file = fileOf(registry.application)
  file.patch({ quitMessage: message.slice(0, LONGEST_QUIT_MESSAGE) })
  await file.kept()
  return getQuitMessage(registry)
}
