import { isLoopback } from '@brondal/serving/addresses.ts'
import { splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { ServerReportSchema, type WeblistServersResponse } from '@brondal/shared/server-list/records.ts'
import type { Community } from '../community.ts'
import { type Answer, json, madeOnce, type Route, readJson } from '../http.ts'
import { listServers, removeServer, reportServer } from './servers.ts'

export const serverListRoutes: Record<string, Route> = {
  'GET /api/servers': ({ community, address }) =>
    isLoopback(address) ? listForUs(community) : listForOthers(community),

  /** A voice server tells about itself. */
  'POST /api/servers': (ask) => {
    reportServer(ask.community, ask.address, readJson(ask, ServerReportSchema))
    return json({ ok: true })
  },

  /** A voice server closes. */
  'DELETE /api/servers': (ask) => {
    removeServer(ask.community, ask.address, readJson(ask, ServerReportSchema.pick({ port: true })).port)
    return json({ ok: true })
  },
}

const listForUs = madeOnce((community) => listWith(community, '127.0.0.1'))

/** They find a server beside this one where they find us. By 127.0.0.1 they would find their own computer. */
const listForOthers = madeOnce((community) =>
  listWith(community, splitHostPort(URL.parse(community.url)?.host || 'localhost').host),
)

function listWith(community: Community, here: string): Answer {
  const servers = listServers(community, here)
  const generated_at = Math.floor(Date.now() / 1000)
  return json({ ok: true, generated_at, count: servers.length, servers } satisfies WeblistServersResponse)
}
