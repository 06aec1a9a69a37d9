import type { VideoBroadcastPermissions } from '@brondal/shared/video/records.ts'
import { askTab } from '../../bridge/brondal.ts'
import { type Broadcast, changeBroadcast, runningBroadcasts } from './broadcasts.ts'
import { askedBps, encoderBps } from './budget.ts'
import { limitEncoder } from './encoder.ts'
import { effectiveLimitKbps } from './presets.ts'

/** null while there is no answer: whoever shows permissions goes on with those from before. */
export const fetchVideoPermissions = (
  connectionId: string | null,
): Promise<VideoBroadcastPermissions | null> =>
  askTab(connectionId)('media.getVideoPermissions').catch(() => null)

export const fetchLimitKbps = async (connectionId: string): Promise<number> =>
  effectiveLimitKbps((await fetchVideoPermissions(connectionId))?.maxKbps)

/** Those that the server knows. */
const publishedBroadcasts = () => runningBroadcasts().filter(({ serverBps }) => serverBps > 0)

/** What a broadcast has to ask for beside those that the server knows. */
export function rateToAsk(broadcast: Broadcast, limitKbps: number): number {
  const others = publishedBroadcasts().filter((other) => other !== broadcast)
  return askedBps(ratesOf(broadcast), [broadcast, ...others].map(ratesOf), limitKbps)
}

/**
 * Divides what the server allows between camera and screen, whenever one of them comes, goes or changes. Answers whether
 * the server has agreed.
 */
export async function syncBitrates(connectionId: string): Promise<boolean> {
  const limitKbps = await fetchLimitKbps(connectionId)
  let hasAgreed = true
  for (const broadcast of publishedBroadcasts()) {
    const bitrate = rateToAsk(broadcast, limitKbps)
    // What was refused once is not asked for again.
    if (bitrate === broadcast.requestedBps) continue
    changeBroadcast(broadcast, { requestedBps: bitrate })
    const accepted = await configureBroadcast(broadcast, bitrate)
    if (accepted === null) hasAgreed = false
    else changeBroadcast(broadcast, { serverBps: accepted })
  }
  const published = publishedBroadcasts()
  const rates = published.map(ratesOf)
  await Promise.all(
    published.map((broadcast) => limitEncoder(broadcast, encoderBps(ratesOf(broadcast), rates))),
  )
  return hasAgreed
}

/** Another channel may let through more or less. */
export function syncBitratesAnew(connectionId: string): Promise<boolean> {
  for (const broadcast of publishedBroadcasts()) broadcast.requestedBps = 0
  return syncBitrates(connectionId)
}

const ratesOf = ({ mode, source, serverBps }: Broadcast) => ({
  mode,
  serverBps,
  targetBps: source?.targetBps ?? 0,
})

async function configureBroadcast(
  { mode, connectionId }: Broadcast,
  bitrate: number,
): Promise<number | null> {
  try {
    const answer = await askTab(connectionId)('media.configureBroadcast', { mode, bitrate })
    if (answer.ok) return answer.bitrate
    console.warn('[screen-share] broadcastvideoconfigure', mode, bitrate, answer.reason, answer.message)
  } catch (error) {
    console.warn('[screen-share] broadcastvideoconfigure', mode, bitrate, error)
  }
  return null
}
