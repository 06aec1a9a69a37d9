import type { CommandValue } from '@brondal/native-bridge/connection-module.ts'

/** Applied one after the other: the backslash comes first, so those that the others bring stay single. */
export const COMMAND_ESCAPES: [character: string, escaped: string][] = [
  ['\\', '\\\\'],
  ['/', '\\/'],
  [' ', '\\s'],
  ['|', '\\p'],
  ['\x07', '\\a'],
  ['\b', '\\b'],
  ['\f', '\\f'],
  ['\n', '\\n'],
  ['\r', '\\r'],
  ['\t', '\\t'],
  ['\v', '\\v'],
]

/** What the character after a backslash stands for. Servers write "&" as `\a`. */
export const TS_UNESCAPES = new Map([
  ...COMMAND_ESCAPES.map(([character, escaped]) => [escaped.slice(1), character] as const),
  ['a', '&'] as const,
])

export function escapeCommandValue(text: string): string {
  return COMMAND_ESCAPES.reduce((escaped, [from, to]) => escaped.replaceAll(from, to), text)
}

export function unescapeTs(text: string): string {
  return text
    .replace(/\\(.)/gs, (escaped, character) => TS_UNESCAPES.get(character) ?? escaped)
    .replaceAll('\x07', '&')
}

export function buildCommand(name: string, values: Record<string, string>): string {
  return buildCommandFromPairs(name, Object.entries(values))
}

export function buildCommandFromPairs(name: string, pairs: [key: string, value: string][]): string {
  return [
    escapeCommandValue(name),
    ...pairs.map(([key, value]) => `${key}=${escapeCommandValue(value)}`),
  ].join(' ')
}

export type ParsedCommand = { name: string; args: Record<string, string>[]; switches: string[] }

export function parseCommandString(line: string): ParsedCommand {
  const [name = '', ...tokens] = line.split(' ').filter(Boolean)
  const rows: [key: string, value: string][][] = [[]]
  const switches: string[] = []
  for (const token of tokens) {
    for (const [index, piece] of token.split('|').entries()) {
      if (index > 0) rows.push([])
      if (piece.startsWith('-')) switches.push(piece.slice(1))
      else if (piece) rows.at(-1)!.push(parsePair(piece))
    }
  }
  return { name, args: rows.map((pairs) => Object.fromEntries(pairs)), switches }
}

function parsePair(piece: string): [key: string, value: string] {
  const equals = piece.indexOf('=')
  return equals < 0 ? [piece, ''] : [piece.slice(0, equals), unescapeTs(piece.slice(equals + 1))]
}

/** How the connection module puts a file command on the wire, for its log line. */
export function formatNativeFtWire(
  command: string,
  values: Record<string, CommandValue | null | undefined>,
): string {
  const pairs = Object.entries(values).map(([key, value]) => {
    const text = typeof value === 'boolean' ? String(Number(value)) : String(value ?? '')
    return text ? `${key}=${escapeCommandValue(text)}` : key
  })
  return [command, ...pairs].join(' ')
}
