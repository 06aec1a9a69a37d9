import { CONNECT_SCHEMES } from '@brondal/shared/connect/connect-url.ts'

const SCHEMES = [...CONNECT_SCHEMES, 'https?:']
const QUERY = new RegExp(`((?:${SCHEMES.join('|')})[^\\s?'"]*)\\?.*`, 'gi')
const CREDENTIALS = /(\b[a-z][\w+.-]*:\/\/)[^\s/?#@'"]+@/gi

const QUOTED_JSON = /Unexpected token .*? is not valid JSON/gs

/** Errors quote the address or the file that they stumbled over, and both can hold passwords and keys. */
export function withoutSecrets(text: string): string {
  return text.replace(QUERY, '$1?…').replace(CREDENTIALS, '$1…@').replace(QUOTED_JSON, 'invalid JSON')
}
