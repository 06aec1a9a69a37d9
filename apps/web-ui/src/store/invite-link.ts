import {
  DEFAULT_VOICE_PORT,
  joinHostPort,
  normalizeAddress,
  splitHostPort,
} from '@brondal/shared/connect/host-port.ts'
import { copyText } from '../text-input/copy-text.ts'
import { showCopyFallback } from './prompts.ts'
import type { GetClientState, ModerationActions } from './state.ts'

export const createInviteLink = (get: GetClientState): Pick<ModerationActions, 'copyInviteLink'> => ({
  async copyInviteLink(channelId) {
    const address = get().serverInfo?.address.trim()
    if (!address) return get().pushLocalEvent('Kein Server für Einladungslink', 'warn')
    const link = inviteLink(address, channelId)
    const isCopied = (await copyText(link)) || (await showCopyFallback('Einladungslink (kopieren):', link))
    if (isCopied) get().pushLocalEvent(`Einladungslink kopiert: ${link}`)
  },
})

/** Opens the application on this server, and in this channel. */
export function inviteLink(address: string, channelId = ''): string {
  const { host, port = DEFAULT_VOICE_PORT } = splitHostPort(normalizeAddress(address))
  const query = new URLSearchParams({ port: String(port) })
  if (channelId.startsWith('ch-')) query.set('cid', channelId.slice('ch-'.length))
  return `bdl2server://${joinHostPort({ host })}?${query}`
}
