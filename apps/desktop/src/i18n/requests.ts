import { app } from '@brondal/shell/index.ts'
import type { Subject } from '../requests/subject.ts'
import { broadcast } from '../windows/broadcast.ts'
import { setAppLocale, setAppLocaleFromSystem } from './app-locale.ts'

export const language = {
  requests: {
    'app.getSystemLocale': () => app.getLocale(),
    'app.setLanguage': async ({ language: setting }, { services: { connection } }) => {
      const language = await (setting?.trim()
        ? setAppLocale(setting)
        : setAppLocaleFromSystem(app.getLocale()))
      broadcast('app.languageChanged', { language })
      // What people read of each server is partly in words.
      for (const { id } of connection.listConnections().connections)
        connection.trySession(id)?.service.applyServerPropertyPatch({}, true)
      return { ok: true, language }
    },
  },
} satisfies Subject
