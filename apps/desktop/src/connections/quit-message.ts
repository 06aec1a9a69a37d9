import { join } from 'node:path'
import type { TabConnections } from '../session/server-tabs.ts'
import { StoredPreferences } from '../settings/stored-preferences.ts'
import type { RegistryCore } from './core.ts'

const LONGEST_QUIT_MESSAGE = 255

/** What people leave their servers with. */
export function createQuitMessage({
  settingsFolder,
}: RegistryCore): Pick<TabConnections, 'getQuitMessage' | 'setQuitMessage'> {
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
