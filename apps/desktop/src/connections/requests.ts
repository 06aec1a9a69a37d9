import type { Subject } from '../requests/subject.ts'

export const serverTabs = {
  requests: {
    'connection.connect': (request, { connectionId, services }) =>
      services.connection.connect(request, connectionId),
    'connection.disconnect': ({ connectionId: named }, { connectionId, services }) =>
      services.connection.disconnect({ connectionId: named ?? connectionId }),
    'connection.disconnectAll': (_, { services }) => services.connection.disconnectAll(),
    'connection.chooseTab': (choice, { services }) => services.connection.setActive(choice),
    'connection.listTabs': (_, { services }) => services.connection.listConnections(),
    'connection.getQuitMessage': (_, { services }) => ({ message: services.connection.getQuitMessage() }),
    'connection.setQuitMessage': async ({ message }, { services }) => ({
      message: await services.connection.setQuitMessage(message),
    }),
    'connection.setAway': (away, { connectionId, services }) =>
      services.connection.setAway(away, connectionId),

    'connection.getState': (_, { session }) => session.model.state,
    'connection.getTree': (_, { session }) => session.model.tree,
    'connection.getServerInfo': (_, { session }) => session.service.getServerInfo(),
    'connection.selectNode': (nodeId, { session }) => session.service.selectNode(nodeId),
  },
} satisfies Subject
