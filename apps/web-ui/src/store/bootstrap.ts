import type { EventChannel } from '@brondal/shared/messages/index.ts'
import { isMainWindow } from '../app/window-route.ts'
import { hydrateClientAudioFromTree, onClientAudioStored } from '../audio/client-audio.ts'
import { brondalInvoke, brondalOn, getBrondalApi, isServed } from '../bridge/brondal.ts'
import { createAccountEvents, readBookmarks, readForumAccount } from './account.ts'
import { createChatEvents } from './chat-events.ts'
import { connectStartupBookmarks } from './connect-links.ts'
import { createConnectionEvents } from './connection-events.ts'
import { handleInOrder, readInOrder } from './event-gate.ts'
import { newLogLine, withLogLine } from './event-log.ts'
import { listenToOtherWindows } from './main-window.ts'
import { createNoticeEvents } from './notice-events.ts'
import type { ConnectionActions, ConnectUrlInfo, GetClientState, SetClientState } from './state.ts'

/** Fills the window's store, and lets it follow the main process and the other windows from then on. */
export function createBootstrap(
  set: SetClientState,
  get: GetClientState,
): Pick<ConnectionActions, 'bootstrap'> {
  let isFollowing = false

  function follow() {
    if (isFollowing) return
    isFollowing = true
    const handlers = {
      ...createConnectionEvents(set, get),
      ...createAccountEvents(set),
      // The other windows have neither chats nor notices, and people are to be told once.
      ...(isMainWindow() && { ...createChatEvents(set, get), ...createNoticeEvents(set, get) }),
      'app.connectUrlReceived': (info: ConnectUrlInfo) => get().applyConnectUrl(info),
    }
    for (const [event, handle] of Object.entries(handlers) as [EventChannel, (payload: unknown) => void][])
      brondalOn(event, (payload) => handleInOrder(() => handle(payload)))
    onClientAudioStored(() =>
      set(({ tree, serverInfo }) => ({
        clientAudio: hydrateClientAudioFromTree(tree, serverInfo?.uniqueId, {}),
      })),
    )
    if (isMainWindow()) listenToOtherWindows(get)
  }

  /** Tells at once when there can be no connection, or no sound. */
  async function checkNativeModules() {
    if (!isServed('natives.getStatus')) return
    const { connectionUsable, audioUsable } = await brondalInvoke('natives.getStatus')
    const warn = (kind: string, text: string) =>
      set((state) => withLogLine(state, newLogLine(kind, text, 'warn')))
    if (connectionUsable === false) warn('native', 'Verbindungsprotokoll konnte nicht initialisiert werden.')
    else if (audioUsable === false)
      warn('audio', 'Audio wird über die neue WebAudio/Opus-Pipeline initialisiert.')
  }

  async function connectAsAsked(bookmarks: Promise<void>) {
    const info = await brondalInvoke('app.takePendingConnectUrl').catch(() => null)
    if (info?.address) return get().applyConnectUrl(info)
    await bookmarks
    await connectStartupBookmarks(get)
  }

  return {
    async bootstrap() {
      getBrondalApi()
      const isFirst = !isFollowing
      // Whatever changes during the reads comes as an event, and is applied after them.
      follow()
      const bookmarks = readBookmarks(set)
      await Promise.all([readInOrder(() => readForumAccount(set)), get().reloadActiveConnectionUi()])
      if (isFirst && isMainWindow()) connectAsAsked(bookmarks)
      await checkNativeModules()
    },
  }
}
