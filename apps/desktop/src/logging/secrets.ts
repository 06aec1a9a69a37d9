import { CONNECT_SCHEMES } from '@brondal/shared/connect/connect-url.ts'

const ADDRESS = new RegExp([...CONNECT_SCHEMES, 'https?:'].join('|'), 'i')
const CREDENTIALS = /:\/\/[^\s/?#@'"]+@/g
const QUOTED_JSON = /Unexpected token .{0,200}? is not valid JSON/gs

/**
 * Errors quote the address or the file that they stumbled over, and both can hold passwords and keys. They quote
 * servers and peers too: no search here may begin anew at every letter.
 */
export function withoutSecrets(text: string): string {
  return text
    .split('\n')
    .map(withoutQuery)
    .join('\n')
    .replace(CREDENTIALS, '://…@')
    .replace(QUOTED_JSON, 'invalid JSON')
}

/** What is typed into a query may hold blanks: only the line ends it. */
function withoutQuery(line: string): string {
  for (const { 0: word, index } of line.matchAll(/[^\s'"]+/g)) {
    const address = word.search(ADDRESS)
    const query = address < 0 ? -1 : word.indexOf('?', address)
    if (query >= 0) return `${line.slice(0, index + query)}?…`
  }
  return line
}
