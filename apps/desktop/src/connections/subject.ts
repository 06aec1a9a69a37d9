import { powerMonitor } from '@brondal/shell/index.ts'
import type { ServerSubject } from '../session/subject.ts'
import { openWindowOf } from '../windows/dialogs.ts'
import { mayLoseAllUnsaved } from '../windows/unsaved.ts'
import type { AskedConnect } from './connect.ts'
import { CONNECT_WINDOW } from './connect-window.ts'
import { mayLeaveServers } from './leaving.ts'

export const serverTabs = {
  windows: { 'app.openConnectWindow': CONNECT_WINDOW },
  requests: {
    'connection.connect': (request, { connectionId, application, window, gone }) => {
      // Whoever closes the connect window before its connect has ended has thought better of it.
      const isConnectWindow = window && window === openWindowOf(CONNECT_WINDOW)
      const asked: AskedConnect = { ...request, givenUp: isConnectWindow ? gone : undefined }
      return application.connection.connect(asked, connectionId)
    },
    'connection.disconnect': ({ connectionId: named }, { connectionId, application }) =>
      application.connection.disconnect({ connectionId: named ?? connectionId }),
    'connection.disconnectAll': (_, { application }) => application.connection.disconnectAll(),
    'connection.chooseTab': (choice, { application }) => application.connection.setActive(choice),
    'connection.listTabs': (_, { application }) => application.connection.listConnections(),
    'connection.getQuitMessage': (_, { application }) => ({
      message: application.connection.getQuitMessage(),
    }),
    'connection.setQuitMessage': async ({ message }, { application }) => ({
      message: await application.connection.setQuitMessage(message),
    }),
    'connection.setAway': (away, { connectionId, application }) =>
      application.connection.setAway(away, connectionId),

    'connection.getState': (_, { session }) => session.model.state,
    'connection.getTree': (_, { session }) => session.model.tree,
    'connection.getServerInfo': (_, { session }) => session.service.getServerInfo(),
    'connection.selectNode': (nodeId, { session }) => session.service.selectNode(nodeId),
  },

  started({ connection }, signal) {
    const probe = () =>
      connection
        .handleSystemResume()
        .catch((error) => console.warn('System resume connection probe failed:', error))
    powerMonitor.on('resume', probe)
    signal.addEventListener('abort', () => powerMonitor.off('resume', probe))
  },
  beforeEnd: async ({ connection }, window) =>
    (await mayLoseAllUnsaved()) && mayLeaveServers(connection, window),
} satisfies ServerSubject
