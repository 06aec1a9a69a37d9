import { t } from '../../i18n/app-locale.ts'

export function formatUptimeSeconds(totalSeconds: number): string {
  const uptime = Math.max(0, Math.trunc(totalSeconds))
  const days = Math.trunc(uptime / 86_400)
  const hours = Math.trunc(uptime / 3_600) % 24
  const minutes = Math.trunc(uptime / 60) % 60
  const seconds = uptime % 60
  return t(days === 1 ? 'info.uptimeOneDay' : 'info.uptime', { days, hours, minutes, seconds })
}
