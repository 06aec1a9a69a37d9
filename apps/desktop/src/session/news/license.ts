import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../session.ts'

type LicenseId = ServerInfo['licenseId']

const LABELS = [
  'serverLicense.none',
  'serverLicense.npg',
  'serverLicense.cgl',
  'serverLicense.abhp',
  'serverLicense.abs',
] as const

function parseLicenseId(value: string | undefined): LicenseId {
  const id = parseInteger(value, 0)
  return id === 1 || id === 2 || id === 3 || id === 4 ? id : 0
}

/** The server's first packet tells it before anything else. */
export function noteEarlyLicense({ model }: Session, row: NotifyRow): void {
  model.earlyLicenseId = parseLicenseId(row.license ?? row.lt)
}

/** The kind that the server's properties name, else the one from its first packet. */
export function resolveLicenseId(properties: NotifyRow, earlyLicenseId: number): LicenseId {
  return parseLicenseId(properties.license || properties.lt || String(earlyLicenseId))
}

/** Only servers of our own make have a licence. Their version begins with three numbers. */
export function formatLicenseLabel(licenseId: LicenseId, serverVersion = ''): string {
  const isOwnMake = /^\d+\.\d+\.\d+/.test(serverVersion.trim())
  return t(isOwnMake ? LABELS[licenseId] : 'serverLicense.notBrondal')
}
