export function formatUptimeSeconds(seconds: number): string {
  const uptime = Math.max(0, Math.trunc(seconds))
  const days = Math.trunc(uptime / 86_400)
  const hours = Math.trunc(uptime / 3_600) % 24
  const minutes = Math.trunc(uptime / 60) % 60
  return `${days} ${days === 1 ? 'Tag' : 'Tage'} ${hours} Stunden ${minutes} Minuten ${uptime % 60} Sekunden`
}
