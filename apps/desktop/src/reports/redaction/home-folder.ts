const OTHER_WINDOWS_HOME = /\b[a-z]:[\\/]+Users[\\/]+[^\\/\r\n"'<>|?*:]+/gi
const OTHER_POSIX_HOME = /(?:(?<=file:\/\/)|(?<![\w.:/\\-]))\/(?:home|Users)\/[^/\s"']+/g

/** Home folders bear the names of their owners. What lies below them stays readable. */
export function redactHomes(line: string, ownHome: RegExp | undefined): string {
  const others = ownHome ? line.replace(ownHome, '<home>') : line
  return others.replace(OTHER_WINDOWS_HOME, '<home>').replace(OTHER_POSIX_HOME, '<home>')
}

/** Finds a home folder with either separator, also doubled, and as a part of a file address. */
export function homePathPattern(homeDir: string): RegExp | undefined {
  const parts = homeDir.split(/[\\/]+/).filter(Boolean)
  const startsWithDrive = /^[a-z]:$/i.test(parts[0] ?? '')
  // At the root, it would be the start of every path.
  if (parts.length === 0 || (parts.length === 1 && startsWithDrive)) return undefined
  const path = parts.map((part) => {
    const forms = new Set([part, encodeURIComponent(part.toWellFormed())])
    return startsWithDrive && part === parts[0] ? part : `(?:${[...forms].map(RegExp.escape).join('|')})`
  })
  return new RegExp(
    `${startsWithDrive ? '' : '[\\\\/]'}${path.join('[\\\\/]+')}(?=$|[\\\\/\\s"',;:)\\]}>])`,
    'gi',
  )
}
