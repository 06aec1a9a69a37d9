import { brondalInvoke } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { ClientStore } from './all-subjects.ts'
import type { GetClientState, Subject } from './subject.ts'

const CHANNEL = 'brondal.mainWindow'

type Shared = Pick<ClientStore, 'selectNode' | 'joinChannel' | 'handleContextAction' | 'pushLocalEvent'>
type Call = { [Name in keyof Shared]: { name: Name; given: Parameters<Shared[Name]> } }[keyof Shared]
type Message = Call & { connectionId: string | null }

/**
 * Details, chats, most dialogs and the event log are in the main window alone. Another window hands it what would
 * show nothing here, and answers true.
 */
export function handToMainWindow<Name extends keyof Shared>(
  get: GetClientState,
  name: Name,
  ...given: Parameters<Shared[Name]>
): boolean {
  if (isMainWindow()) return false
  const channel = new BroadcastChannel(CHANNEL)
  channel.postMessage({ name, given, connectionId: get().activeConnectionId })
  channel.close()
  return true
}

/** Does what the other windows hand on, unless it was meant for another tab than is shown by now. */
export const handOver: Subject<object> = {
  started(_, get) {
    if (!isMainWindow()) return
    new BroadcastChannel(CHANNEL).addEventListener('message', ({ data }: MessageEvent<Message>) => {
      const { name, given, connectionId } = data
      if (connectionId !== get().activeConnectionId) return
      if (name === 'joinChannel' || name === 'handleContextAction')
        brondalInvoke('app.showMainWindow').catch(() => {})
      const action = get()[name] as (...given: unknown[]) => unknown
      action(...given)
    })
  },
}
