import type { PageBridge } from '@brondal/shell/page-messages.ts'

/** The crash page's only way to the program behind it. It runs in the page, so it holds all that it uses. */
export default function publishCrashBridge({ contextBridge, ipcRenderer }: PageBridge): void {
  const ask =
    (name: string) =>
    (...args: unknown[]) =>
      ipcRenderer.invoke(name, ...args)
  contextBridge.exposeInMainWorld('crash', {
    getConfig: ask('crash.getConfig'),
    send: ask('crash.send'),
    showDump: ask('crash.showDump'),
    showFiles: ask('crash.showFiles'),
    openForm: ask('crash.openForm'),
    writeToSupport: ask('crash.writeToSupport'),
    onProgress: (listener: (...values: unknown[]) => void) => ipcRenderer.on('crash.progress', listener),
  })
}
