import { isIPv4, isIPv6 } from 'node:net'
import { ipToken, type RedactionContext } from './tokens.ts'

const IPV6_CANDIDATE = /(?<![\w:.])([0-9a-f]*:[0-9a-f:.]*[0-9a-f])(?:%[\w.-]+)?(?![\w:])/gi
/** The version of V8 has four numbers, too. */
const IPV4_CANDIDATE = /(?<![\w.]|\bV8 )\d{1,3}(?:\.\d{1,3}){3}(?!\w|\.\d)/g

/** Times of day and version numbers look alike, and stay. */
export function redactIps(line: string, context: RedactionContext): string {
  return line
    .replace(IPV6_CANDIDATE, (found, address) => (isIPv6(address) ? ipToken(context, address) : found))
    .replace(IPV4_CANDIDATE, (found) => (isIPv4(found) ? ipToken(context, found) : found))
}
