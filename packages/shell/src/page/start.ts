import type { PageBridge } from '../page-messages.ts'
import type { createCodec } from '../transport/codec.ts'
import type { swallowBrowserKeys } from './browser-keys.ts'
import type { createEarlyLetters } from './early-letters.ts'
import type { holdEarlyText } from './early-text.ts'
import type { holdFiles } from './held-files.ts'
import type { openLink } from './link.ts'
import type { createContextBridge } from './publish.ts'
import type { largeBuffers } from './receive-bridge.ts'
import type { refuseDrops } from './refuse-drops.ts'
import type { watchWindow } from './watch-window.ts'

type PageStart = {
  /** Shows the main process which window the page belongs to. Only the top frame ever sends it. */
  ticket: string
  /** The most that the main process takes at once. */
  pieceBytes: number
  args: string[]
  isOwnPage: boolean
  /** Each window begins with a page there, which goes on to the first real one. */
  startPath: string
  bridge?: (bridge: PageBridge) => void
  parts: {
    createCodec: typeof createCodec
    swallowBrowserKeys: typeof swallowBrowserKeys
    refuseDrops: typeof refuseDrops
    createEarlyLetters: typeof createEarlyLetters
    holdEarlyText: typeof holdEarlyText
    holdFiles: typeof holdFiles
    openLink: typeof openLink
    createContextBridge: typeof createContextBridge
    largeBuffers: typeof largeBuffers
    watchWindow: typeof watchWindow
  }
}

/** The first thing that runs in each frame, apart from the page's own scripts. */
export function startPage({ ticket, pieceBytes, args, isOwnPage, startPath, bridge, parts }: PageStart) {
  parts.swallowBrowserKeys()
  parts.refuseDrops()
  if (window !== window.top || location.pathname.startsWith(startPath)) return
  // Whoever leaves the page or closes its window meets this, and the question goes to the main process.
  addEventListener('beforeunload', (event) => event.preventDefault())
  if (!isOwnPage) return

  const { note, ...ipcRenderer } = parts.openLink(parts.createCodec(), ticket, pieceBytes)
  parts.watchWindow(note)
  // The main process hears of keys all the same.
  if (document.referrer.includes(startPath)) parts.holdEarlyText(parts.createEarlyLetters)
  const heldFiles = parts.holdFiles(() => note({ about: 'files' }))
  // Where the main process finds the files to look up, and says their paths.
  Object.assign(globalThis, { heldFiles })
  const contextBridge = parts.createContextBridge(parts.largeBuffers)
  const show = (notification: unknown) => ipcRenderer.invoke('shell.showNotification', notification)
  contextBridge.exposeInMainWorld('systemNotifications', { show })
  bridge?.({
    contextBridge,
    ipcRenderer,
    webUtils: { getPathForFile: heldFiles.getPathForFile },
    args,
  })
}
