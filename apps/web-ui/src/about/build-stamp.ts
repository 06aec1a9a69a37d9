/** When the application was built, as people write it. Empty without a time. */
export function formatBuildStamp(timestamp: number | undefined, intlLocale: string): string {
  if (!timestamp || timestamp < 0) return ''
  try {
    return new Intl.DateTimeFormat(intlLocale, {
      day: '2-digit',
      month: '2-digit',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      hourCycle: 'h23',
    }).format(timestamp)
  } catch {
    // Not a time that a calendar has.
    return ''
  }
}
