import type { CommandValue } from '@brondal/native-bridge/connection-module.ts'
import { COMMAND_ESCAPES, escapeCommandValue } from '@brondal/voice-link/command-text.ts'

/** What the character after a backslash stands for. Servers write "&" as `\a`. */
const TS_UNESCAPES = new Map([
  ...Object.entries(COMMAND_ESCAPES).map(([character, escaped]) => [escaped.slice(1), character] as const),
  ['a', '&'] as const,
])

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
