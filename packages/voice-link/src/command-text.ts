import { ownText } from '@brondal/shared/own-text.ts'

/** One row of a command: protocol key to text. Made without a prototype, since the keys come from outside. */
export type Row = Record<string, string>
export type Command = { name: string; rows: Row[]; switches: string[] }
/** A row that is yet to be written out. */
export type RowOut = Record<string, string | number | boolean>

/** What has a meaning of its own in a command, and how it is written inside a value. */
export const COMMAND_ESCAPES: Record<string, string> = {
  '\\': '\\\\',
  '/': '\\/',
  ' ': '\\s',
  '|': '\\p',
  '\x07': '\\a',
  '\b': '\\b',
  '\f': '\\f',
  '\n': '\\n',
  '\r': '\\r',
  '\t': '\\t',
  '\v': '\\v',
}
const TO_ESCAPE = new RegExp(`[\\${Object.keys(COMMAND_ESCAPES).join('')}]`, 'g')
const PLAIN = Object.fromEntries(Object.entries(COMMAND_ESCAPES).map(([plain, escaped]) => [escaped, plain]))

export const escapeCommandValue = (text: string) =>
  text.replace(TO_ESCAPE, (found) => COMMAND_ESCAPES[found]!)

export function encodeRow(row: RowOut): string {
  const tokens: string[] = []
  for (const key in row) {
    const value = row[key]
    const text = typeof value === 'boolean' ? (value ? '1' : '0') : String(value)
    tokens.push(text === '' ? key : `${key}=${escapeCommandValue(text)}`)
  }
  return tokens.join(' ')
}

export function encodeCommand(name: string, rows: RowOut[], switches: string[] = []): string {
  return [name, rows.map(encodeRow).join('|'), ...switches.map((word) => `-${word}`)]
    .filter(Boolean)
    .join(' ')
}

/** The name alone, without the work that the rest of the line may be. */
export function commandName(line: string): string {
  return line.split(' ', 1)[0]!
}

/** By which the sender knows the answer, if it wants one. */
export function returnCode(line: string): string {
  return decodeValue(/ return_code=([^ |]{0,100})/.exec(line)?.[1] ?? '')
}

export function decodeCommand(line: string): Command {
  const [name = '', ...tokens] = line.split(' ')
  let row: Row = Object.create(null)
  const rows = [row]
  const switches: string[] = []
  let rowHasEnded = false
  for (const token of tokens) {
    const [rest, ...others] = token.split('|')
    readWord(rest!)
    for (const word of others) {
      rowHasEnded = true
      readWord(word)
    }
  }
  return { name, rows, switches }

  function readWord(word: string): void {
    if (word === '') return
    if (word.startsWith('-')) {
      switches.push(word.slice(1))
      return
    }
    // Rows begin with their first word. Bars alone make none, and a line has room for thousands of them.
    if (rowHasEnded) {
      row = Object.create(null)
      rows.push(row)
      rowHasEnded = false
    }
    const equals = word.indexOf('=')
    if (equals < 0) row[word] = ''
    else row[word.slice(0, equals)] = decodeValue(word.slice(equals + 1))
  }
}

function decodeValue(text: string): string {
  return ownText(text.includes('\\') ? text.replace(/\\./g, (found) => PLAIN[found] ?? found) : text)
}
