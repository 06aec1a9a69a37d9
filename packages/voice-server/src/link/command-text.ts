/** One row of a command: protocol key to text. Made without a prototype, since the keys come from outside. */
export type Row = Record<string, string>
export type Command = { name: string; rows: Row[]; switches: string[] }
type Value = string | number | boolean

const ESCAPES: Record<string, string> = {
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
const TO_ESCAPE = new RegExp(`[\\${Object.keys(ESCAPES).join('')}]`, 'g')
const PLAIN = Object.fromEntries(Object.entries(ESCAPES).map(([plain, escaped]) => [escaped, plain]))

export function encodeRow(row: Record<string, Value>): string {
  const tokens: string[] = []
  for (const key in row) {
    const value = row[key]
    const text = typeof value === 'boolean' ? (value ? '1' : '0') : String(value)
    tokens.push(text === '' ? key : `${key}=${text.replace(TO_ESCAPE, (found) => ESCAPES[found]!)}`)
  }
  return tokens.join(' ')
}

export function encodeCommand(name: string, rows: Record<string, Value>[], switches: string[] = []): string {
  return [name, rows.map(encodeRow).join('|'), ...switches.map((word) => `-${word}`)]
    .filter(Boolean)
    .join(' ')
}

export function decodeCommand(line: string): Command {
  const [name = '', ...tokens] = line.split(' ')
  let row: Row = Object.create(null)
  const rows = [row]
  const switches: string[] = []
  for (const token of tokens) {
    for (const [position, piece] of token.split('|').entries()) {
      if (position > 0) {
        row = Object.create(null)
        rows.push(row)
      }
      if (piece.startsWith('-')) switches.push(piece.slice(1))
      else if (piece) {
        const equals = piece.indexOf('=')
        if (equals < 0) row[piece] = ''
        else row[piece.slice(0, equals)] = decodeValue(piece.slice(equals + 1))
      }
    }
  }
  return { name, rows, switches }
}

function decodeValue(text: string): string {
  return text.includes('\\') ? text.replace(/\\./g, (found) => PLAIN[found] ?? found) : text
}
