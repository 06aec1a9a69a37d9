import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import { keptForConnection } from '../kept.ts'
import { mergeRow } from '../model/kept-limit.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'
import { formatLicenseLabel, resolveLicenseId } from './license.ts'
import { formatUptimeSeconds } from './uptime.ts'

type Uptime = { seconds: number; notedAt: number }

const uptimeOf = keptForConnection((): { last?: Uptime } => ({}))

/** Takes over what the server says of itself. */
export function applyServerPropertyPatch(session: Session, patch: NotifyRow): void {
  const { model } = session
  const { invokerid: _id, invokername: _name, invokeruid: _uid, reasonid: _reason, ...properties } = patch
  const before = model.serverProperties
  model.serverProperties = mergeRow(before, properties)
  noteServerUptime(session, patch.virtualserver_uptime)
  if (!model.serverInfo) return
  // People come and go: the number that was told with something else has long been another one.
  const currentClients = parseInteger(patch.virtualserver_clientsonline, model.serverInfo.currentClients)
  const info = { ...model.serverInfo, currentClients }
  model.serverInfo = updateServerInfo(info, model, serverOnlineSince(session))
  const drawn = ['virtualserver_name', 'virtualserver_icon_id']
  if (drawn.some((key) => before[key] !== model.serverProperties[key])) requestTreeRebuild(session)
  session.broadcast('connection.serverInfoChanged', model.serverInfo)
}

export function noteServerUptime(session: Session, raw: string | undefined): void {
  const seconds = parseInteger(raw, -1)
  if (seconds >= 0) uptimeOf(session).last = { seconds, notedAt: performance.now() }
}

/** The server's uptime as people read it. */
export function serverOnlineSince(session: Session): string {
  const { last } = uptimeOf(session)
  if (!last) return t('info.unknown')
  return formatUptimeSeconds(last.seconds + Math.trunc((performance.now() - last.notedAt) / 1_000))
}

export function getServerInfo(session: Session): ServerInfo | null {
  const { serverInfo } = session.model
  return serverInfo && { ...serverInfo, onlineSince: serverOnlineSince(session) }
}

/** The server's summary with what its properties say now. What they do not say stays. */
export function updateServerInfo(
  info: Omit<
    ServerInfo,
    'license' | 'licenseId' | 'onlineSince' | 'channelCount' | 'bannerMode' | 'bannerInterval'
  >,
  model: SessionModel,
  onlineSince: string,
): ServerInfo {
  const { serverProperties: properties, earlyLicenseId, channelMap } = model
  const { virtualserver_hostbanner_url: bannerLink = '' } = properties
  const licenseId = resolveLicenseId(properties, earlyLicenseId)
  return {
    ...info,
    name: properties.virtualserver_name || info.name,
    version: properties.virtualserver_version || info.version,
    platform: properties.virtualserver_platform || info.platform,
    uniqueId: properties.virtualserver_unique_identifier || info.uniqueId,
    licenseId,
    license: formatLicenseLabel(licenseId, properties.virtualserver_version),
    onlineSince,
    maxClients: parseInteger(properties.virtualserver_maxclients, info.maxClients),
    channelCount: channelMap.size,
    bannerUrl: properties.virtualserver_hostbanner_gfx_url || undefined,
    // It opens in a browser.
    bannerLinkUrl: /^https?:\/\//i.test(bannerLink) ? bannerLink : undefined,
    bannerInterval: Math.max(0, parseInteger(properties.virtualserver_hostbanner_gfx_interval, 0)),
    bannerMode: parseBannerMode(properties.virtualserver_hostbanner_mode),
    hostButtonUrl: properties.virtualserver_hostbutton_url || undefined,
    hostButtonIconUrl: properties.virtualserver_hostbutton_gfx_url || undefined,
    hostButtonTooltip: properties.virtualserver_hostbutton_tooltip || undefined,
    iconId: parseUnsignedIconId(properties.virtualserver_icon_id),
  }
}

function parseBannerMode(value: string | undefined): ServerInfo['bannerMode'] {
  const mode = parseInteger(value, 2)
  return mode === 0 || mode === 1 ? mode : 2
}
