import { lookup } from 'node:dns/promises'
import { isIP } from 'node:net'
import { isInner } from '@brondal/shared/connect/inner-networks.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** Pages have 16 sections, and each costs time. */
const MOST_SECTIONS = 100
const LONGEST_DESCRIPTION = 100_000
/** Servers have a few addresses. Each that a page gets to know costs it time. */
const MOST_CANDIDATES = 20
const LONGEST_CANDIDATE = 300
const CANDIDATE =
  /^(?:a=)?(?:candidate:)?(\S{1,32}) 1 (udp|tcp) (\d{1,10}) (\S+) (\d{1,5}) typ (host|srflx|prflx|relay)\b(?:.*( tcptype \w+))?/i

const knownOf = keptForConnection(() => ({
  /** What the server's name stands for, where the connection module tells no address. */
  lookedUp: '',
  /** By what the server has said of an address: what pages get to know of it. */
  candidates: new Map<string, string[]>(),
}))

const hostOf = ({ model }: Session) => model.client?.getResolvedHost() ?? ''

/** Pages connect to an address, never to a name. */
export async function lookUpServer(session: Session): Promise<void> {
  const host = hostOf(session)
  if (!host || isIP(host)) return
  const known = knownOf(session)
  known.lookedUp = await lookup(host).then(
    ({ address }) => address,
    () => '',
  )
}

/** The next connection for pictures may have other addresses. */
export const forgetCandidates = (session: Session): void => knownOf(session).candidates.clear()

/** A server's description of its end, with nothing but the addresses that pages may try. */
export function withSafeCandidates(session: Session, row: NotifyRow): NotifyRow {
  const { sdp = '' } = row
  const lines = sdp.split(/[\r\n]+/)
  if (
    sdp.length > LONGEST_DESCRIPTION ||
    lines.filter((line) => line.startsWith('m=')).length > MOST_SECTIONS
  ) {
    console.warn(`[rtc] no page can read a description of ${sdp.length} characters`)
    return { ...row, sdp: '' }
  }
  const safe = lines.flatMap((line) => {
    if (!line.includes('candidate')) return line
    return safeCandidates(session, line).map((candidate) => `a=${candidate}`)
  })
  return { ...row, sdp: safe.join('\r\n') }
}

/**
 * Pages knock at each address that they get. So they get the one by which the server was reached, which a server behind a
 * router does not know, and others on the internet: no server sends anybody into their own network.
 */
export function safeCandidates(session: Session, text: string): string[] {
  const { lookedUp, candidates } = knownOf(session)
  const key = text.trim().slice(0, LONGEST_CANDIDATE)
  const known = candidates.get(key)
  if (known || candidates.size >= MOST_CANDIDATES) return known ?? []

  const [, name, way, priority, address = '', port, type = '', tcp = ''] = CANDIDATE.exec(key) ?? []
  const reached = isIP(hostOf(session)) ? hostOf(session) : lookedUp
  const isSafe = address === reached || (isIP(address) !== 0 && !isInner(address))
  const addresses = new Set([type.toLowerCase() === 'host' && reached, isSafe && address])
  const safe = [...addresses]
    .filter(Boolean)
    .map((to) => `candidate:${name} 1 ${way} ${priority} ${to} ${port} typ ${type}${tcp}`)
  candidates.set(key, safe)
  return safe
}
