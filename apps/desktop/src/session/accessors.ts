import { showableAddress } from './address.ts'
import type { SessionCore, SessionPart } from './core.ts'

export function createAccessors({ model, broadcast, service }: SessionCore) {
  return {
    getState: () => model.state,
    setState(state) {
      model.state = state
      service.broadcastState()
    },
    setFinalState(state) {
      model.away = false
      model.awayMessage = ''
      service.setState(state)
    },
    broadcastState: () => broadcast('connection.stateChanged', model.state),

    getConnectAddress: () =>
      showableAddress(model.lastConnectParams?.request.address ?? '') || model.connectedAddress,

    getTree: () => model.tree,
    getServerInfo: () =>
      model.serverInfo && { ...model.serverInfo, onlineSince: service.serverOnlineSince() },
    selectNode(nodeId) {
      model.selectedNodeId = nodeId
      return nodeId
    },
  } satisfies SessionPart
}
