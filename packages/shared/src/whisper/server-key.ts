import type { ServerInfo } from '../info-panel/records.ts'

/** Names a server for as long as it lives. Empty while we know neither its id nor its address. */
export function whisperServerKey(
  server: Partial<Pick<ServerInfo, 'uniqueId' | 'address'>> | null | undefined,
): string {
  const uniqueId = server?.uniqueId?.trim()
  const address = server?.address?.trim().toLowerCase()
  return uniqueId ? `uid:${uniqueId}` : address ? `addr:${address}` : ''
}
