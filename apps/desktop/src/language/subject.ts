import { app } from '@brondal/shell/index.ts'
import { setAppLocale, setAppLocaleFromSystem } from '../i18n/app-locale.ts'
import type { ServerSubject } from '../session/subject.ts'
import { broadcast } from '../windows/broadcast.ts'

export const language = {
  requests: {
    'app.getSystemLocale': () => app.getLocale(),
    'app.setLanguage': async ({ language: setting }, { application: { connection } }) => {
      const language = await (setting?.trim()
        ? setAppLocale(setting)
        : setAppLocaleFromSystem(app.getLocale()))
      broadcast('app.languageChanged', { language })
      for (const { id } of connection.listConnections().connections) {
        const session = connection.trySession(id)
        // What people read of each server is partly in words, and each language sorts names its own way.
        session?.service.applyServerPropertyPatch({})
        session?.service.requestTreeRebuild()
      }
      return { ok: true, language }
    },
  },
} satisfies ServerSubject
