import {
  DEFAULT_VOICE_PORT,
  joinHostPort,
  normalizeAddress,
  splitHostPort,
} from '@brondal/shared/connect/host-port.ts'
import { t } from '../i18n/language.ts'
import type { Subject } from '../store/subject.ts'
import { copyText } from '../text-input/copy-text.ts'
import { showCopyFallback } from '../text-input/tab-prompt.ts'

export type InvitesStore = { copyInviteLink(channelId?: string): Promise<void> }

export const invites: Subject<InvitesStore> = {
  store: (_, get) => ({
    async copyInviteLink(channelId) {
      const address = get().serverInfo?.address.trim()
      if (!address) return get().pushLocalEvent(t('invites.noServer'), 'warn')
      const link = inviteLink(address, channelId)
      const isCopied = (await copyText(link)) || (await showCopyFallback(t('invites.link'), link))
      if (isCopied) get().pushLocalEvent(t('invites.copied', { link }))
    },
  }),
}

/** Opens the application on this server, and in this channel. */
export function inviteLink(address: string, channelId = ''): string {
  const { host, port = DEFAULT_VOICE_PORT } = splitHostPort(normalizeAddress(address))
  const query = new URLSearchParams({ port: String(port) })
  if (channelId.startsWith('ch-')) query.set('cid', channelId.slice('ch-'.length))
  return `bdl2server://${joinHostPort({ host })}?${query}`
}
