import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { DEFAULT_VOICE_PORT, joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { findNode } from '../store/walk-tree.ts'

/** An address that opens the application, one that any browser opens, or both for a web page. */
export type InviteLinkKind = 'bdl2server' | 'http' | 'html'

type InviteLinkOptions = {
  /** Where the community server is, which leads on from web links. */
  community: string
  /** Of the server, as it was connected to. */
  address: string
  /** The node of the channel that it leads into. */
  channelId?: string | null
  /** A privilege key. */
  token?: string
  /** Of the server. */
  password?: string
}

/** Empty without an address. */
export function buildInviteLink(kind: InviteLinkKind, options: InviteLinkOptions): string {
  const address = options.address.trim()
  const { host, port = DEFAULT_VOICE_PORT } = splitHostPort(address)
  if (!host) return ''
  const query = queryString({
    port: port === DEFAULT_VOICE_PORT ? '' : String(port),
    token: options.token,
    password: options.password,
    cid: options.channelId?.replace(/^ch?-/, ''),
  })
  const links = {
    bdl2server: `bdl2server://${joinHostPort({ host })}${query}`,
    http: `${options.community}/s/${encodeURIComponent(address)}/${query}`,
  }
  return kind === 'html' ? `${anchor(links.bdl2server)}\n${anchor(links.http)}` : links[kind]
}

/** Friends would look for the server on their own computers. */
export function leadsToThisComputer(address: string): boolean {
  const { host } = splitHostPort(address)
  // It writes each address in one way.
  const url = URL.parse(`http://${joinHostPort({ host })}`)
  return /^(?:(?:.+\.)?localhost|127\.[\d.]+|\[::1\])\.?$/.test(url?.hostname ?? '')
}

/** A channel that was chosen for it, else the selected one, or the one that the selected client is in. */
export function resolveInviteChannelId(
  tree: TreeNode[],
  selectedNodeId: string | null,
  presetChannelId?: string,
): string | null {
  if (presetChannelId) return presetChannelId
  const selected = findNode(tree, selectedNodeId)
  if (selected?.type === 'channel') return selected.id
  return selected?.type === 'user' || selected?.type === 'bot' ? (selected.parentId ?? null) : null
}

/** Without what is empty. Whoever reads a connect URL takes a plus for one, and not for a blank. */
function queryString(entries: Record<string, string | undefined>): string {
  const query = new URLSearchParams()
  for (const [name, text = ''] of Object.entries(entries)) if (text.trim()) query.set(name, text.trim())
  return query.size > 0 ? `?${String(query).replaceAll('+', '%20')}` : ''
}

/** People read the word wherever the page is, so it does not follow the language of this window. */
const anchor = (link: string) =>
  `<a href="${link.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')}">Einladung</a>`
