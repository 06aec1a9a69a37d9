import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { list } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

type PluginStore = {
  plugins: readonly PluginListEntry[]
  refreshPlugins(): Promise<void>
}

const SETTINGS = {
  /** The permissions with which people have switched a plugin on, by its id. */
  'brondal.settings.plugins.allowed.*': list((entry) => (typeof entry === 'string' ? entry : undefined)),
}

/** What others have written for the program. */
export const plugins: Subject<PluginStore, object, typeof SETTINGS> = {
  settings: SETTINGS,
  extensions: {
    plugin: async () => (await import('./extension-kind.tsx')).pluginKind,
  },
  store: (set) => ({
    plugins: [],
    async refreshPlugins() {
      set({ plugins: await brondalInvoke('plugins.list') })
    },
  }),
  events: (set) => ({
    'plugins.changed': (plugins) => set({ plugins }),
  }),
  started(_, get, allRead) {
    if (!isMainWindow() || !isServed('plugins.list')) return
    allRead.then(get().refreshPlugins).catch((error) => console.warn('[plugins] not listed:', error))
  },
}
