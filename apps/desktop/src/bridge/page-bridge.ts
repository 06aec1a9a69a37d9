import type { PageBridge } from '@brondal/shell/page-messages.ts'

type VoiceFramePayload = { codec?: number; data?: Uint8Array | ArrayBuffer }

/** Publishes the page's only way to the main process. It runs in the page, so it holds all that it uses. */
export default function publishBridge({ contextBridge, ipcRenderer, webUtils, args }: PageBridge): void {
  // What the window was opened with. `served` are the requests that have a handler.
  const [language, pictureKey, unsavedStorage, ...served] = args
  if (unsavedStorage) restoreStorage(JSON.parse(unsavedStorage))
  contextBridge.exposeInMainWorld('brondal', {
    invoke: ipcRenderer.invoke,
    send(name: string, payload?: unknown) {
      const { codec = 4, data }: VoiceFramePayload = Object(payload)
      if (name !== 'voice.sendFrame' || !data) return ipcRenderer.send(name, payload)
      if (data.byteLength > 0) ipcRenderer.send(name, { codec, data: new Uint8Array(data) })
    },
    on: ipcRenderer.on,
    getPathForFile: webUtils.getPathForFile,
    language,
    pictureKey,
    served,
  })

  /** Only the first page does it: what people choose from then on is newer. */
  function restoreStorage({ run, texts }: { run: string; texts: [key: string, text: string | null][] }) {
    if (localStorage.getItem('brondal.restoredInRun') === run) return
    for (const [key, text] of [...texts, ['brondal.restoredInRun', run] as const]) {
      try {
        if (text === null) localStorage.removeItem(key)
        else localStorage.setItem(key, text)
      } catch {
        // It is full.
      }
    }
  }
}
