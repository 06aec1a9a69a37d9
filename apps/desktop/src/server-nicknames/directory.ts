import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import { looksLikeNickname } from '@brondal/shared/server-nicknames/nickname.ts'
import { isServerHost } from '../session/joining/address.ts'
import { isRecord, parseRecord, type Reply } from './reply.ts'

type ServerNicknameDirectoryItem = { host: string; port: number }

/** Every server nickname there is, in small letters. */
type ServerNicknameDirectory = {
  items: ReadonlyMap<string, ServerNicknameDirectoryItem>
  /** Names this state of it to the service, which then says whether there is another one. */
  etag: string
  /** When the service has last confirmed it, in milliseconds since 1970. */
  fetchedAt: number
}

export const EMPTY_DIRECTORY: ServerNicknameDirectory = { items: new Map(), etag: '', fetchedAt: 0 }
const FILE_VERSIONS = [2, 3]

/** Entries that lead nowhere are left out. They come from everybody who has an account. */
export function readItems(items: unknown): ServerNicknameDirectory['items'] {
  const entries = Object.entries(isRecord(items) ? items : {})
  return new Map(
    entries.flatMap(([name, entry]) => {
      const { host, port } = Object(entry)
      const item = { host: typeof host === 'string' ? host.trim() : '', port: Number(port) }
      const isUsable = looksLikeNickname(name) && isServerHost(item.host) && isPort(item.port)
      return isUsable ? [[keyOf(name), item] as const] : []
    }),
  )
}

export const keyOf = (nickname: string) => nickname.trim().toLowerCase()

export function addressOf({ host, port }: ServerNicknameDirectoryItem): string {
  return joinHostPort({ host, port })
}

const isPort = (port: number) => Number.isInteger(port) && port >= 1 && port <= 65_535

/** The tag of a reply, as it is kept. A weak one stays whole. */
export function readEtag(reply: Reply, header: string | null): string {
  const tag = (typeof reply.etag === 'string' && reply.etag) || header || ''
  return tag.startsWith('W/') ? tag : tag.replace(/^"|"$/g, '')
}

export function quoteEtag(etag: string): string {
  return /^(W\/|")/.test(etag) ? etag : `"${etag}"`
}

export function directoryFile({ items, etag, fetchedAt }: ServerNicknameDirectory): object {
  return { version: 3, etag, fetchedAt, items: Object.fromEntries(items) }
}

/** Undefined for what is no such file, or one of a version that we don't know. */
export function readDirectoryFile(text: string): ServerNicknameDirectory | undefined {
  const file = parseRecord(text)
  if (!file || !FILE_VERSIONS.includes(Number(file.version))) return undefined
  return {
    items: readItems(file.items),
    etag: readEtag(file, null),
    fetchedAt: Number(file.fetchedAt) || 0,
  }
}
