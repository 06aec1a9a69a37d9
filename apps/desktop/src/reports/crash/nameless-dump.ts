const EQUALS = 0x3d
const BLANK = 0x20
const DELETE = 0x7f
const LONGEST_NAME = 200
/** Shorter ones may be a number that looks like text, and whoever reads the dump needs those. */
const SHORTEST_VARIABLE = 7

/**
 * A dump holds the whole environment of its process, with every key that people keep there, and paths with their name.
 * All of that is overwritten in its place, so the dump reads as before.
 */
export function withoutNames(dump: Buffer, folders: readonly string[]): Buffer {
  const nameless = isReport(dump) ? withoutNamingFields(dump) : dump
  for (const letterBytes of [1, 2]) overwriteVariables(nameless, letterBytes)
  const paths = folders.flatMap((folder) => [folder, JSON.stringify(folder).slice(1, -1)])
  for (const path of new Set(paths)) {
    for (const encoding of ['utf8', 'utf16le'] as const) overwriteText(nameless, path, encoding)
  }
  return nameless
}

/** Node.js tells of a full memory in JSON. */
const isReport = (dump: Buffer) => /^\s*\{/.test(dump.toString('latin1', 0, 10))

/** The computer's name, its environment, and whom it was connected with. */
const NAMING_FIELDS = [
  'host',
  'cwd',
  'commandLine',
  'networkInterfaces',
  'environmentVariables',
  'localEndpoint',
  'remoteEndpoint',
]

function withoutNamingFields(report: Buffer): Buffer {
  try {
    const isHarmless = (key: string) => !NAMING_FIELDS.includes(key)
    const fields = JSON.parse(report.toString(), (key, value) => (isHarmless(key) ? value : undefined))
    return Buffer.from(JSON.stringify(fields, undefined, 2))
  } catch {
    // It was cut off, so nobody knows what it names.
    return Buffer.alloc(0)
  }
}

/** Each `NAME=value` between two zeros. */
function overwriteVariables(dump: Buffer, letterBytes: number): void {
  const isLetter = (at: number) => letterBytes === 1 || dump[at + 1] === 0
  const isEnd = (at: number) => at < 0 || at >= dump.length || (dump[at] === 0 && isLetter(at))
  for (let at = dump.indexOf(EQUALS); at !== -1; at = dump.indexOf(EQUALS, at + 1)) {
    if (!isLetter(at)) continue
    let start = at
    while (at - start < LONGEST_NAME && isInName(dump[start - letterBytes]) && isLetter(start - letterBytes))
      start -= letterBytes
    if (start === at || !isEnd(start - letterBytes)) continue
    let end = at
    while (!isEnd(end)) end += letterBytes
    if (end - start < SHORTEST_VARIABLE * letterBytes) continue
    dump.fill('x', at + letterBytes, end, letterBytes === 1 ? 'utf8' : 'utf16le')
    at = end
  }
}

/** Names have letters, digits and more, such as `ProgramFiles(x86)`. */
function isInName(byte = 0): boolean {
  return byte > BLANK && byte < DELETE && byte !== EQUALS
}

function overwriteText(dump: Buffer, text: string, encoding: 'utf8' | 'utf16le'): void {
  const bytes = Buffer.from(text, encoding)
  if (bytes.length === 0) return
  for (let at = dump.indexOf(bytes); at !== -1; at = dump.indexOf(bytes, at + bytes.length))
    dump.fill('x', at, at + bytes.length, encoding)
}
