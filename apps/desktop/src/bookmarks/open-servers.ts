import { join } from 'node:path'
import { type Bookmark, BookmarkSchema } from '@brondal/shared/bookmarks/records.ts'
import type { AppServices } from '../services/app-services.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { BookmarkSecrets } from './secrets.ts'

const BookmarkListSchema = BookmarkSchema.array()

/** Notes on which servers people are, and in which channels. After an update they go back there. */
export async function noteOpenServers(application: AppServices): Promise<void> {
  const { activeConnectionId, connections } = application.connection.listConnections()
  // Of those that connect at the start, the last one is shown.
  const inOrder = connections.toSorted(
    (a, b) => Number(a.id === activeConnectionId) - Number(b.id === activeConnectionId),
  )
  const open = inOrder.flatMap(({ id, label }) => asBookmark(application, id, label) ?? [])
  const secrets = new BookmarkSecrets(await application.secretStore)
  await saveJson(
    fileOf(application),
    open.map((server) => secrets.seal(server)),
  )
}

/** What was noted before the last end of the program. It counts once. */
export async function takeOpenServers(application: AppServices): Promise<Bookmark[]> {
  const file = readJsonFile(fileOf(application))
  const { data: noted = [] } = BookmarkListSchema.safeParse(file.ok ? file.data : [])
  if (noted.length === 0) return []
  await saveJson(fileOf(application), [])
  const secrets = new BookmarkSecrets(await application.secretStore)
  return noted.map((server) => secrets.open(server))
}

const fileOf = ({ settingsFolder }: AppServices) => join(settingsFolder, 'open-servers.json')

function asBookmark({ connection }: AppServices, id: string, label: string): Bookmark | undefined {
  const model = connection.trySession(id)?.model
  const last = model?.lastConnectParams
  if (!last) return undefined
  const { request, identity, serverNickname, channelPassword } = last
  const { address, nickname, password, useForumIdentity, defaultChannel } = request
  const { ownChannelId } = model
  return {
    ...{ id, label, nickname, password, useForumIdentity, identityId: identity.id },
    address: serverNickname ?? address,
    defaultChannel: ownChannelId ? `/${ownChannelId}` : defaultChannel,
    channelPassword: channelPassword?.channelId === ownChannelId ? channelPassword?.password : undefined,
  }
}
