const UNITS = [
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
] as const

/** Nobody counts the seconds of an hour. */
function roughly(seconds: number) {
  const [unit, length] = UNITS.find(([, length]) => seconds >= 1.5 * length) ?? (['second', 1] as const)
  return { count: Math.round(seconds / length), unit }
}

/** Such as "60 minutes". */
export function roughTime(seconds: number, locale: string): string {
  const { count, unit } = roughly(seconds)
  return new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'long' }).format(count)
}

/** Such as "in 30 days". Nothing while people can count the seconds. */
export function inRoughTime(seconds: number, locale: string): string | undefined {
  const { count, unit } = roughly(seconds)
  return unit === 'second' ? undefined : new Intl.RelativeTimeFormat(locale).format(count, unit)
}
