import { shell } from '@brondal/shell/index.ts'
import { Failure } from '../i18n/failure.ts'
import type { ServerSubject } from '../session/subject.ts'
import { isSafeExternalUrl, urlSchemeForLog } from '../windows/safe-links.ts'
import { installPluginFromUrl, pluginsOf } from './service.ts'

/** What others have written for the program. */
export const plugins = {
  started: (application) => pluginsOf(application).startEnabled(),
  requests: {
    'plugins.list': (_, { application }) => pluginsOf(application).list(),
    'plugins.enable': (id, { application }) => pluginsOf(application).enable(id),
    'plugins.disable': (id, { application }) => pluginsOf(application).disable(id),
    'plugins.install': (path, { application }) => pluginsOf(application).install(path),
    'plugins.uninstall': (id, { application }) => pluginsOf(application).uninstall(id),
    'plugins.installFromCatalog': (entry, { application }) =>
      installPluginFromUrl(pluginsOf(application), entry),
    'plugins.setFence': ({ id, isUnfenced }, { application }) =>
      pluginsOf(application).setFence(id, isUnfenced),

    'plugins.openUi': async (id, { application }) => {
      const host = pluginsOf(application)
      const opened = await host.openUi(id)
      const name = host.list().find((plugin) => plugin.id === id)?.name ?? id
      if (opened.mainWindowUrl) await openWindow(opened.mainWindowUrl, name)
      return opened
    },
  },
} satisfies ServerSubject

/** People have asked for a window, and hear of it when none can open. */
async function openWindow(url: string, name: string): Promise<void> {
  try {
    if (!isSafeExternalUrl(url)) throw new Error(`blocked mainWindowUrl (${urlSchemeForLog(url)})`)
    await shell.openExternal(url)
  } catch (error) {
    console.warn('[plugins]', error)
    throw new Failure('plugins.openFailed', { name }, { cause: error })
  }
}
