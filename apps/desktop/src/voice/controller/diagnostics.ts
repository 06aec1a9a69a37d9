/*
 * Two looks at the controller that change nothing: a log line for a talker who does not come
 * through, and the connection's numbers for the statistics. The first gives undefined when there
 * is nothing to explain. Without a connection the second has null for the ping and 0 for the
 * bytes.
 */
import { DEFAULT_JITTER_LATENCY_MS } from '@brondal/voice-engine/players/jitter-defaults.ts'
import type { VoiceStatsSnapshot } from '../statistics/line.ts'
import type { VoiceController } from './controller.ts'

/** The server may report a start a little after we have heard the end. */
const HEARD_BEFORE_MS = 2000

/** Why nothing is heard of somebody who talks, unless people want it so. */
export function describeRxStall(
  { engine, people }: VoiceController,
  clientId: number,
  talkingSince: number,
): string | undefined {
  if (!engine.initialized()) return undefined
  const { playback, isTalking = false, lastAudibleAt = -Infinity } = people.get(clientId) ?? {}
  const isSilenced = playback?.volume === 0
  // For talk since 10000, anything audible at 8000 or later is enough.
  if (isSilenced || isTalking || lastAudibleAt >= talkingSince - HEARD_BEFORE_MS) return undefined
  const gain = playback ? Number(playback.volume.toFixed(3)) : '?'
  // Somebody not heard so far has -Infinity here, and the difference stays Infinity through the
  // rounding, which reads as never.
  const silentSeconds = Math.round((performance.now() - lastAudibleAt) / 1000)
  const lastAudible = silentSeconds === Infinity ? 'never' : `${silentSeconds}s ago`
  const registered = playback ? 'yes' : 'no'
  return `[native-voice] rx stall client ${clientId} gain=${gain} lastAudible=${lastAudible} registered=${registered}`
}

export function readVoiceStats({ connection, bindings }: VoiceController): VoiceStatsSnapshot {
  const bytes = connection?.statistics()
  return {
    pingMs: connection && Math.round(connection.current_ping() / 1000),
    connectionBind: bindings,
    voiceBytesReceived: bytes?.voice_bytes_received ?? 0,
    voiceBytesSent: bytes?.voice_bytes_send ?? 0,
    jitterMs: DEFAULT_JITTER_LATENCY_MS,
  }
}
