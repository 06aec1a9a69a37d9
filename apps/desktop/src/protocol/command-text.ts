import type { CommandValue } from '@brondal/native-bridge/connection-module.ts'

/** Applied one after the other: the backslash comes first, so those that the others bring stay single. */
const COMMAND_ESCAPES: [character: string, escaped: string][] = [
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
const TS_UNESCAPES = new Map([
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
