import { join } from 'node:path'
import { type Bookmark, BookmarkSchema, type SaveBookmark } from '@brondal/shared/bookmarks/records.ts'
import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { AppServices } from '../session/subject.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { BookmarkSecrets } from './secrets.ts'

const BookmarkListSchema = BookmarkSchema.array()

/** Notes on which servers people are, and in which channels. After an update they go back there. */
export async function noteOpenServers(application: AppServices): Promise<void> {
  const { connection } = application
  // The shown server is to get the microphone. Whoever is not heard there now is not afterwards either.
  const { inputMuted, outputMuted } = connection.getActiveAudioState()
  if (connection.isAway() || (inputMuted && !outputMuted)) connection.setActiveInputMuted(true)
  const { activeConnectionId, connections } = connection.listConnections()
  // Of those that connect at the start, the last one is shown.
  const inOrder = connections.toSorted(
    (a, b) => Number(a.id === activeConnectionId) - Number(b.id === activeConnectionId),
  )
  const open = inOrder.flatMap(({ id, label }) => asBookmark(application, id, label) ?? [])
  // A store that people have yet to open would hold up the update, and keeps no password now.
  const store = await Promise.race([application.secretStore, undefined])
  const secrets = store && new BookmarkSecrets(store)
  await saveJson(
    fileOf(application),
    open.map((server) => secrets?.seal(server) ?? withoutPasswords(server)),
  )
}

/** What was noted before the last end of the program. It counts once. */
export async function takeOpenServers(application: AppServices): Promise<Bookmark[]> {
  const file = readJsonFile(fileOf(application))
  const { data: noted = [] } = BookmarkListSchema.safeParse(file.ok ? file.data : [])
  if (noted.length === 0) return []
  await saveJson(fileOf(application), [])
  if (!noted.some(hasPassword)) return noted
  const secrets = new BookmarkSecrets(await application.secretStore)
  return noted.map((server) => secrets.open(server))
}

/** A new bookmark of a server that people are on lets them in there again, unless it says otherwise. */
export function passwordOfOpenServer(
  { connection }: AppServices,
  { id, address }: SaveBookmark,
): Pick<SaveBookmark, 'password'> {
  if (id) return {}
  const host = connectionHostKey(address)
  const open = connection
    .listConnections()
    .connections.map((tab) => connection.trySession(tab.id)?.model)
    .find((model) => model?.serverInfo && connectionHostKey(model.serverInfo.address) === host)
  return { password: open?.lastConnectParams?.request.password }
}

const hasPassword = ({ password, channelPassword }: Bookmark) => Boolean(password || channelPassword)

const withoutPasswords = (server: Bookmark): Bookmark => ({
  ...server,
  password: undefined,
  channelPassword: undefined,
})

const fileOf = ({ settingsFolder }: AppServices) => join(settingsFolder, 'open-servers.json')

function asBookmark({ connection }: AppServices, id: string, label: string): Bookmark | undefined {
  const model = connection.trySession(id)?.model
  const last = model?.lastConnectParams
  if (!last) return undefined
  const { request, identity, serverNickname, channelPasswords } = last
  const { address, nickname, password, useForumIdentity, defaultChannel, channelPassword } = request
  const { ownChannelId } = model
  return {
    ...{ id, label, nickname, password, useForumIdentity, identityId: identity.id },
    address: serverNickname ?? address,
    defaultChannel: ownChannelId ? `/${ownChannelId}` : defaultChannel,
    channelPassword: ownChannelId ? channelPasswords?.get(ownChannelId) : channelPassword,
    serverId: model.serverInfo?.uniqueId,
  }
}
