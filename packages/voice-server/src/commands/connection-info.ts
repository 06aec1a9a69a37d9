import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { thisMonth } from '../world/file-traffic.ts'
import { tell } from '../world/notify.ts'
import { mustHave } from '../world/permissions.ts'
import { changeClient } from '../world/standing.ts'
import { pingDeviation, totalTrafficRow, trafficRow } from '../world/traffic.ts'
import type { Client, World } from '../world/world.ts'
import { clientToShow, maySeeAddress } from './client-info.ts'
import type { Commands } from './command.ts'

/** Whose program was asked for a first report. All later ones come by themselves, every few seconds. */
const asked = new WeakSet<Client>()

export const connectionInfo: Commands = {
  /** Clients report what only they can know: how much of the server's voice never reached them. */
  setconnectioninfo: ({ client, row }) => {
    for (const [key, value] of Object.entries(row)) {
      const isLoss = /^connection_server2client_packetloss_(speech|keepalive|control|total)$/.test(key)
      if (isLoss && /^[01](\.\d{1,4})?$/.test(value)) client.reportedLoss[key] = value
    }
  },

  getconnectioninfo: (ask) => {
    const { world, reply } = ask
    const other = clientToShow(ask)
    if (!asked.has(other)) tell([other], 'notifyconnectioninforequest', {})
    asked.add(other)
    tellFileTraffic(world, other)
    const now = performance.now()
    reply(
      {
        clid: other.id,
        connection_ping: Math.ceil(other.link?.pingMs ?? 0),
        connection_ping_deviation: pingDeviation(other).toFixed(1),
        connection_connected_time: Math.round(now - other.connectedAt),
        connection_idle_time: Math.round(now - other.lastActiveAt),
        ...(maySeeAddress(ask, other) && { connection_client_ip: other.address }),
        ...trafficRow(other),
        connection_client2server_packetloss_speech: 0,
        connection_client2server_packetloss_keepalive: 0,
        connection_client2server_packetloss_control: 0,
        connection_client2server_packetloss_total: 0,
        ...other.reportedLoss,
        ...lossRow(other),
      },
      'notifyconnectioninfo',
    )
  },

  serverrequestconnectioninfo: ({ world, client, reply }) => {
    mustHave(world, client, 'b_virtualserver_connectioninfo_view')
    reply(
      {
        connection_ping: Math.ceil(client.link?.pingMs ?? 0),
        connection_packetloss_total: 0,
        ...totalTrafficRow(world),
      },
      'notifyserverconnectioninfo',
    )
  },
}

/** What both ends report of the datagrams is better known than what the client says: it cannot see them. */
function lossRow({ lossShares }: Client): RowOut {
  if (!lossShares) return {}
  const [there, here] = [lossShares.there.toFixed(4), lossShares.here.toFixed(4)]
  return {
    connection_server2client_packetloss_speech: there,
    connection_server2client_packetloss_total: there,
    connection_client2server_packetloss_speech: here,
    connection_client2server_packetloss_total: here,
  }
}

/** Clients know the month's traffic as a property of the person. It changes all the time, and few want to know. */
function tellFileTraffic(world: World, client: Client): void {
  const { downloaded, uploaded } = thisMonth(client.person)
  changeClient(world, client, {
    client_month_bytes_downloaded: String(downloaded),
    client_month_bytes_uploaded: String(uploaded),
  })
}
