import { join } from 'node:path'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { RegistryCore } from './core.ts'
import type { QuitMessageOperations } from './operations.ts'

const LONGEST_QUIT_MESSAGE = 255

/** What people leave their servers with. */
export function createQuitMessage({ settingsFolder }: RegistryCore): QuitMessageOperations {
  const file = new StoredPreferences<{ quitMessage: unknown }>(
    join(settingsFolder, 'connection-prefs.json'),
    {
      quitMessage: '',
    },
  )
  const readMessage = () => {
    const { quitMessage } = file.get()
    return typeof quitMessage === 'string' ? quitMessage.slice(0, LONGEST_QUIT_MESSAGE) : ''
  }

  return {
    getQuitMessage: readMessage,
    async setQuitMessage(message) {
      file.patch({ quitMessage: message.slice(0, LONGEST_QUIT_MESSAGE) })
      await file.kept()
      return readMessage()
    },
  }
}
