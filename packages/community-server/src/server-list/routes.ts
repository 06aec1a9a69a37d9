import { ServerReportSchema, type WeblistServersResponse } from '@brondal/shared/server-list/records.ts'
import { json, type Route, readJson } from '../http.ts'
import { listServers, removeServer, reportServer } from './servers.ts'

export const serverListRoutes: Record<string, Route> = {
  'GET /api/servers': ({ community, address }) => {
    const servers = listServers(community, address)
    const generated_at = Math.floor(Date.now() / 1000)
    return json({ ok: true, generated_at, count: servers.length, servers } satisfies WeblistServersResponse)
  },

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
