/** The whole number at the start of a protocol value. */
export function parseInteger(value: string | number | null | undefined, fallback: number): number {
  const number = typeof value === 'number' ? value : Number.parseInt(value ?? '', 10)
  return Number.isFinite(number) ? Math.trunc(number) : fallback
}

export function parseFloatValue(value: string | null | undefined, fallback: number): number {
  const number = Number.parseFloat(value ?? '')
  return Number.isFinite(number) ? number : fallback
}

const LAST_TIME = 8.64e15

/** In milliseconds since 1970; 0 for what is no time. A page that had to draw the year 300,000 would go blank. */
export function parseTime(value: string | null | undefined): number {
  const time = parseInteger(value, 0)
  return time > 0 && time <= LAST_TIME ? time : 0
}

const MAX_ID = 2n ** 64n - 1n

/** An unsigned 64-bit id; 0 for what is none. */
export function parseBigIntId(value: string | null | undefined): bigint {
  return parseOptionalChannelId(value) ?? 0n
}

/** A channel id that may be missing, which is something else than channel 0. */
export function parseOptionalChannelId(value: unknown): bigint | undefined {
  const text = String(value ?? '')
  if (!/^\s*\d{1,20}\s*$/.test(text)) return undefined
  const id = BigInt(text)
  return id > MAX_ID ? undefined : id
}

/** Servers send icon ids signed or unsigned: both name the same icon. */
export function parseUnsignedIconId(value: string | null | undefined): number {
  return parseInteger(value, 0) >>> 0
}

/** The channel id in a tree node's id, as in 'ch-12'. */
export function parseTreeBigInt(nodeId: string, prefix: string): bigint | undefined {
  return nodeId.startsWith(prefix) ? parseOptionalChannelId(nodeId.slice(prefix.length)) : undefined
}

/** The client id in a tree node's id, as in 'u-12'. */
export function parseTreeNumber(nodeId: string, prefix: string): number | undefined {
  const digits = nodeId.startsWith(prefix) ? nodeId.slice(prefix.length) : ''
  return /^\d+$/.test(digits) ? Number(digits) : undefined
}

/** Why the server says that a client entered, moved or left. */
export const ViewReasonId = {
  UserAction: 0,
  Moved: 1,
  Timeout: 3,
  ChannelKick: 4,
  ServerKick: 5,
  Ban: 6,
  ServerStopped: 7,
  ServerLeft: 8,
  ServerShutdown: 11,
} as const

export function isTeamSpeakFlagSet(value: string | null | undefined): boolean {
  return ['1', 'true', 'yes'].includes((value ?? '').trim().toLowerCase())
}

export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const kibibytes = bytes / 1024
  return kibibytes < 1024 ? `${kibibytes.toFixed(1)} KiB` : `${(kibibytes / 1024).toFixed(2)} MiB`
}
