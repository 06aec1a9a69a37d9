import { lookup } from 'node:dns/promises'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const reachedOf = keptForConnection(() => ({ address: '' }))

/** Pages connect to an address, never to a name. */
export async function findServerAddress(session: Session): Promise<void> {
  const reached = reachedOf(session)
  const host = session.model.client?.getResolvedHost()
  if (!host || reached.address) return
  reached.address = await lookup(host).then(
    ({ address }) => address,
    () => '',
  )
}

/** Behind a router, a server only knows its address at home. So pages also try the one by which it was reached. */
export function withReachedAddress(session: Session, row: NotifyRow): NotifyRow {
  const { address } = reachedOf(session)
  const sdp = row.sdp?.replace(
    /^a=candidate:\S+ 1 udp \d+ (\S+) (\d+) typ host/im,
    (candidate, known, port) =>
      !address || address === known
        ? candidate
        : `a=candidate:reached 1 udp 2113937150 ${address} ${port} typ host\r\n${candidate}`,
  )
  return sdp ? { ...row, sdp } : row
}
