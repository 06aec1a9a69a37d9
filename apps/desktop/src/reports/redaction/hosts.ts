import { isIP, isIPv6 } from 'node:net'
import { type RedactionContext, serverNameToken } from './tokens.ts'

const INTERNAL_URL_SCHEMES = [
  ...['file', 'brd-app', 'devtools', 'about', 'data'],
  ...['chrome', 'chrome-error', 'chrome-extension', 'node', 'blob'],
]
const NOT_A_HOST = /^(?:\?|\d+|unknown|undefined|null|none)$/i

const LONGEST_HOST = 253
const NAMES_AT_ONCE = 100
const LINE_START = String.raw`^\[[\d:. -]+\] \[\w+\](?: \[[\w -]+\])?`
const TOKEN = String.raw`<[a-z]+(?:-\d+)?>`

// A search that began anew at each letter would take seconds on a long line: each of these begins at a fixed word.
const IN_BRACKETS = /\(input=([^)]{0,300})\)/g
const INPUT = /\binput=(?:"([^"]{0,300})"|'([^']{0,300})'|(?!<server-)([^\s,;)]+))/g
const URL_HOST = /:\/\/(?<=\b([a-z][a-z0-9+.-]*):\/\/)(?:[^\s/@]*@)?(\[[^\]\s]*\]|[^\s/:?#"'),;]+)/gi
const CONNECT_TARGET = /\b(connect target|connecting to|DNS)\s+(\[[^\]\s]*\]|[^\s:()\],]+)(:\d+)?/gi
const KEYED_HOST =
  /\b(host|hostname|address|addr|server|serverAddress|remote)(?:=(["']?)([^\s"',;)}\]]+)\2|:\s*(["'])([^"']+)\4)/gi
const BARE_HOST = /(?<![\w.\\/-])[\w-]+\.[\w.-]+/g
const LABEL = /^[a-z\d](?:[a-z\d-]*[a-z\d])?$/i

/** What people have typed to get somewhere. */
export function redactInputValues(line: string, context: RedactionContext): string {
  const token = (found: string, value: string) => (value.trim() ? serverToken(value.trim(), context) : found)
  return line
    .replace(IN_BRACKETS, (_, value) => `(input=${token(value, value)})`)
    .replace(INPUT, (found, ...[double, single, bare]: string[]) => {
      const value = (double ?? single ?? bare ?? '').replace(/^["']|["']$/g, '')
      return value.trim() ? `input=${token(found, value)}` : found
    })
}

/** Hosts that stand where hosts are named. IP addresses are left to their own rule. */
export function redactHosts(line: string, context: RedactionContext): string {
  return line
    .replace(URL_HOST, (found, scheme: string, host: string) =>
      INTERNAL_URL_SCHEMES.includes(scheme.toLowerCase()) ? found : `://${hostToken(host, context)}`,
    )
    .replace(CONNECT_TARGET, (found, label: string, host: string, port = '') =>
      // "connecting to a server failed" names none.
      host.includes('.') || host.startsWith('[') || port
        ? `${label} ${hostToken(host, context)}${port}`
        : found,
    )
    .replace(KEYED_HOST, (_, ...[key, quote, value, colonQuote, quoted]: string[]) =>
      value === undefined
        ? `${key}: ${colonQuote}${hostToken(quoted!, context)}${colonQuote}`
        : `${key}=${quote}${hostToken(value, context)}${quote}`,
    )
}

/** Names of hosts anywhere, by the domain that they end in. */
export function redactBareHosts(line: string, context: RedactionContext): string {
  return line.replace(BARE_HOST, (found) => {
    const [name = ''] = /^.*[^.]/.exec(found) ?? []
    const labels = name.split('.')
    const isHost =
      BARE_HOST_TLDS.has(labels.at(-1)!.toLowerCase()) && labels.every((label) => LABEL.test(label))
    return isHost ? serverNameToken(context, name) + found.slice(name.length) : found
  })
}

/**
 * Once it is known for a server, a name is one everywhere: nothing else tells "my-server" from any other word. What
 * stands in brackets before a line is our own.
 */
export function redactKnownServers(text: string, { servers, ips }: RedactionContext): string {
  const serverOfIp = new Map([...ips].map(([address, token]) => [token, servers.get(address)]))
  const names = [...servers.keys()]
    .filter((name) => name.length > 1 && name.length <= LONGEST_HOST && !NOT_A_HOST.test(name))
    // The whole of "voice.home" goes before "voice".
    .sort((a, b) => b.length - a.length)
  let redacted = text
  for (let first = 0; first < names.length; first += NAMES_AT_ONCE) {
    const some = names
      .slice(first, first + NAMES_AT_ONCE)
      .map(RegExp.escape)
      .join('|')
    redacted = redacted.replace(
      new RegExp(`${LINE_START}|${TOKEN}|(?<![\\w-])(${some})(?![\\w-])`, 'gim'),
      (found, name?: string) => (name ? servers.get(name.toLowerCase())! : (serverOfIp.get(found) ?? found)),
    )
  }
  return redacted
}

/** A host keeps its token with and without a port. */
function serverToken(value: string, context: RedactionContext): string {
  if (isIPv6(value)) return serverNameToken(context, value)
  const [port = ''] = /:\d+$/.exec(value) ?? []
  const host = value.slice(0, value.length - port.length)
  return serverNameToken(context, host.replace(/^\[(.*)\]$/, '$1')) + port
}

function hostToken(value: string, context: RedactionContext): string {
  const host = value.replace(/(?<!\.)\.+$/, '')
  // Of an address in brackets, a key may have only the first one with it.
  const bare = host.replace(/^\[/, '').replace(/\](?=$|:\d+$)/, '')
  const isAddress = isIP(bare) > 0 || isIP(bare.replace(/:\d+$/, '')) > 0
  if (host === '' || host.startsWith('<') || isAddress || NOT_A_HOST.test(host)) return value
  return serverToken(host, context) + value.slice(host.length)
}

const BARE_HOST_TLDS = new Set(
  [
    'com net org info biz xyz dev io gg me tv cc eu online site club pro live cloud host network tech lan local',
    'internal fun games icu top vip store shop space website world de at ch nl be fr uk us ca au ru ua by pl cz sk',
    'hu ro bg hr si tr ir es pt it se dk fi br ar mx jp kr cn co',
  ]
    .join(' ')
    .split(' '),
)
