/** What marks a line of the log: the levels that it names as whole words. */
export function levelOf(line: string): 'error' | 'warn' | undefined {
  if (/\b(?:ERROR|CRITICAL|FATAL)\b/i.test(line)) return 'error'
  return /\bWARN(?:ING)?\b/i.test(line) ? 'warn' : undefined
}

export function filterLines(lines: string[], search: string): string[] {
  const wanted = search.toLowerCase()
  return lines.filter((line) => line.toLowerCase().includes(wanted))
}
