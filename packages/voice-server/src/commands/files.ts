import { visibleName } from '@brondal/shared/channel-files/file-names.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { folderOf, MOST_LEVELS, type StoredFile } from '../files/store.ts'
import type { TransferObserver } from '../files/transfers.ts'
import type { FileTraffic } from '../records/file-traffic.ts'
import { activeBan } from '../world/bans.ts'
import { countFileBytes, mustHaveQuota, waitForFileBytes } from '../world/file-traffic.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { tellLongList } from '../world/notify.ts'
import { avatarId, isAdministrator, spenderOf } from '../world/people.ts'
import { may, mustHave, neededPower, permissionOf, reaches } from '../world/permissions.ts'
import { channelNamed, shortText, wholeNumber } from '../world/values.ts'
import type { Client, World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const MOST_NAME_CHARACTERS = 128
const ICONS = '/icons'
const AVATARS = '/avatars'
type Place = Pick<StoredFile, 'channelId' | 'path'>
type Act = 'browse' | 'upload' | 'download' | 'delete' | 'rename'

export const files: Commands = {
  ftgetfilelist: async (ask) => {
    const { world, client, row, reply } = ask
    const { channelId, path } = placeOf(ask, row.path ?? '/', 'browse')
    if (!world.files.folderExists(channelId, path)) throw new Refusal('noSuchFile')
    const rows = world.files.list(channelId, path).map(({ path: whole, isFolder, size, changedAt }) => ({
      cid: channelId,
      path,
      name: whole.slice(whole.lastIndexOf('/') + 1),
      size,
      datetime: Math.floor(changedAt / 1000),
      type: isFolder ? 0 : 1,
    }))
    await tellLongList(client, 'notifyfilelist', rows)
    reply({ cid: channelId, path }, 'notifyfilelistfinished')
  },

  ftinitupload: (ask) => {
    const { world, client, row, reply } = ask
    const size = wholeNumber(row.size, 0)
    const place = asNew(ask, namedPlace(ask, row, 'upload', size))
    const old = world.files.find(place.channelId, place.path)
    if (old && (old.isFolder || row.overwrite !== '1')) throw new Refusal('fileExists')
    if (!mayReplace(world, client, place)) throw new Refusal('fileOfAnother')
    if (!world.files.folderExists(place.channelId, folderOf(place.path))) throw new Refusal('noSuchFile')
    if (place.channelId !== 0) mustHaveQuota(world, client, 'uploaded', size)
    const owner = ownerOf(ask)
    world.files.mustHaveRoom(size, owner)
    const uploaderUid = client.person.uid
    // Only this person counts. Others may be banned from the same address.
    const isBanned = () =>
      activeBan(world, { uid: uploaderUid, address: '', names: [] }) &&
      !may(world, client, 'b_client_ignore_bans')
    const isWanted = () =>
      !isBanned() &&
      (place.channelId === 0 || (world.channels.has(place.channelId) && mayReplace(world, client, place)))
    const upload = { kind: 'upload', ...place, size, owner, uploaderUid, isWanted } as const
    const start = world.transfers.expect(client.address, upload, observer(ask, 'uploaded', place))
    reply({ ...start, ...transferRow(ask), seekpos: 0 }, 'notifystartupload')
  },

  ftinitdownload: (ask) => {
    const { world, client, row, reply } = ask
    // Nobody asks for the rest of a file. Sending all of it instead would spoil what they have.
    if (row.seekpos && row.seekpos !== '0') throw new Refusal('invalidParameter', { extra: 'seekpos' })
    const file = existingFile(ask, namedPlace(ask, row, 'download'))
    if (file.isFolder) throw new Refusal('noSuchFile')
    if (file.channelId !== 0) mustHaveQuota(world, client, 'downloaded', file.size)
    const download = { kind: 'download', file } as const
    const start = world.transfers.expect(client.address, download, observer(ask, 'downloaded', file))
    reply({ ...start, ...transferRow(ask), size: file.size }, 'notifystartdownload')
  },

  ftdeletefile: async (ask) => {
    for (const row of ask.rows) {
      const { channelId, path } = existingFile(ask, namedPlace(ask, { ...ask.row, ...row }, 'delete'))
      await ask.world.files.remove(channelId, path)
      logEvent(ask, 'filetransfer', 'file deleted', { file: path, ...channelOf(ask, channelId) })
    }
  },

  ftrenamefile: (ask) => {
    const { channelId, path } = existingFile(ask, placeOf(ask, ask.row.oldname, 'rename'))
    const { path: renamed } = asNew(ask, placeOf(ask, ask.row.newname, 'rename'))
    const isInside = renamed.startsWith(`${path}/`)
    if (isInside || !ask.world.files.folderExists(channelId, folderOf(renamed)))
      throw new Refusal('noSuchFile')
    ask.world.files.rename(channelId, path, renamed, ownerOf(ask))
    logEvent(ask, 'filetransfer', 'file renamed', { file: path, to: renamed, ...channelOf(ask, channelId) })
  },

  ftcreatedir: (ask) => {
    const { channelId, path } = asNew(ask, placeOf(ask, ask.row.dirname, 'upload'))
    mustReachFiles(ask, channelId, 'i_ft_directory_create_power')
    if (!ask.world.files.folderExists(channelId, folderOf(path))) throw new Refusal('noSuchFile')
    ask.world.files.addFolder(channelId, path, ownerOf(ask))
  },
}

/** In a channel, what somebody else has uploaded makes way only for those who may delete it. */
function mayReplace(world: World, client: Client, { channelId, path }: Place): boolean {
  const old = world.files.find(channelId, path)
  if (channelId === 0 || !old || old.uploaderUid === client.person.uid) return true
  return reachesFiles(world, client, channelId, 'i_ft_file_delete_power')
}

/** Whose share of the room something takes. Administrators may fill all of it. */
function ownerOf({ client }: Ask): string | undefined {
  return isAdministrator(client.person) ? undefined : spenderOf(client)
}

/** It may outlast the question by hours, so it does not keep that: its line can be long. */
function observer(
  { world, client }: Ask,
  way: keyof FileTraffic,
  { channelId, path }: Place,
): TransferObserver {
  return {
    waitMs: (bytes, isOver) => waitForFileBytes(world, client, way, bytes, isOver),
    moved(bytes) {
      // Many may have begun while each would still have fitted. Icons and avatars are part of what everybody sees.
      if (channelId !== 0) mustHaveQuota(world, client, way, bytes)
      countFileBytes(world, client, way, bytes)
    },
    finished() {
      // Everybody's program fetches icons and avatars by itself.
      if (channelId === 0 && way === 'downloaded') return
      const file = { file: path, ...channelOf({ world }, channelId) }
      logEvent({ world, client }, 'filetransfer', `file ${way}`, file)
    },
  }
}

function channelOf({ world }: { world: World }, channelId: number): { channel?: string } {
  const channel = world.channels.get(channelId)
  return channel ? { channel: channel.properties.channel_name! } : {}
}

/** Icons and avatars belong to no channel and go by names of their own, without a folder. */
function namedPlace(ask: Ask, row: Row, act: Act, size = 0): Place {
  const { world, client } = ask
  const name = row.name ?? ''
  if (row.path || !isOfNoChannel(row)) return placeOf(ask, `${row.path ?? ''}/${name}`, act)
  const [, icon] = /^\/(icon_-?\d{1,10})$/i.exec(name) ?? []
  if (icon) {
    if (act !== 'download') mustHave(world, client, 'b_icon_manage')
    if (act === 'upload') mustFit(ask, 'i_max_icon_filesize', size)
    return { channelId: 0, path: `${ICONS}/${icon.toLowerCase()}` }
  }
  const [, avatar] = /^\/avatar_?([a-p]*)$/i.exec(name) ?? []
  if (avatar === undefined) return placeOf(ask, name, act)
  const own = avatarId(client.person.uid)
  if (act === 'upload') mustFit(ask, 'i_client_max_avatar_filesize', size)
  else if (act !== 'download' && avatar && avatar !== own)
    mustHave(world, client, 'b_client_avatar_delete_other')
  return { channelId: 0, path: `${AVATARS}/${act === 'upload' ? own : avatar || own}` }
}

const isOfNoChannel = ({ cid = '0' }: Row) => cid === '0'

/** A place among the files of a channel that the client may use in this way. */
export function placeOf(ask: Ask, path: string | undefined, act: Act): Place {
  const { world, client, row } = ask
  const place = { channelId: 0, path: cleanPath(path) }
  if (isOfNoChannel(row)) {
    if (act !== 'browse' || place.path !== ICONS) throw new Refusal('noSuchFile')
    return place
  }
  // A channel's own folder can be looked into, and that is all.
  if (act !== 'browse' && place.path === '/') throw new Refusal('noSuchFile')
  const channel = channelNamed(ask, row.cid)
  mustHaveAccess(world, client, channel, row.cpw ?? '')
  mustReachFiles(ask, channel.id, `i_ft_file_${act}_power`)
  return { ...place, channelId: channel.id }
}

function mustReachFiles({ world, client }: Ask, channelId: number, power: string): void {
  if (!reachesFiles(world, client, channelId, power))
    throw new Refusal('missingPermission', { permission: power })
}

function reachesFiles(world: World, client: Client, channelId: number, power: string): boolean {
  const channel = world.channels.get(channelId)!
  const needed = neededPower(channel, power.replace('i_ft_', 'i_ft_needed_'))
  return reaches(world, client, power, Math.max(1, needed), channel)
}

function mustFit({ world, client }: Ask, permission: string, size: number): void {
  const most = permissionOf(world, client, permission)
  if (most !== -1 && size > most) throw new Refusal('missingPermission', { permission })
}

function existingFile({ world }: Ask, { channelId, path }: Place): StoredFile {
  const file = world.files.find(channelId, path)
  if (!file) throw new Refusal('noSuchFile')
  return file
}

function transferRow({ world, row }: Ask) {
  return { clientftfid: shortText(row.clientftfid, 10), port: world.transfers.port, proto: 1, reports: 1 }
}

/**
 * What is called so from now on. Of two names that look the same, people see one, and get that file for both. Older servers
 * have taken any name, and what they have kept still goes by it.
 */
function asNew({ world }: Ask, { channelId, path }: Place): Place {
  if (world.files.find(channelId, path)) return { channelId, path }
  const start = path.lastIndexOf('/') + 1
  const name = visibleName(path.slice(start))
  if (isOdd(name)) throw new Refusal('noSuchFile')
  return { channelId, path: path.slice(0, start) + name }
}

const isOdd = (name: string) => ['', '.', '..'].includes(name)

function cleanPath(text = ''): string {
  const names = text.split('/').filter(Boolean)
  if (names.some(isOdd) || names.length > MOST_LEVELS) throw new Refusal('noSuchFile')
  if (names.some((name) => name.length > MOST_NAME_CHARACTERS)) throw new Refusal('textTooLong')
  return `/${names.join('/')}`
}
