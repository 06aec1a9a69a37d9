import { roughTime } from '@brondal/shared/i18n/rough-time.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { getAppLocale, t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { logSentenceAs } from '../i18n/log-words.ts'
import type { NotifyRow } from './rows.ts'
import { parseInteger } from './values.ts'

/** The remote file that a command is about, so that its failure can name it. */
export type FileHint = { fileName?: string; filePath?: string }

export type ServerError = {
  id: number
  message: string
  extraMessage: string
  failedPermId: number
  /** The name of the permission that was missing. */
  failedPermission?: string
}

export function readServerError(row: NotifyRow = {}): ServerError {
  return {
    id: parseInteger(row.id || row.error_id, 0),
    message: row.msg || row.error_msg || '',
    extraMessage: (row.extra_msg ?? '').trim(),
    failedPermId: parseInteger(row.failed_permid, 0),
    failedPermission: row.failed_permsid,
  }
}

/** A command that the server refused. For file commands, `name` and `path` are those of the file. */
export class CommandError extends Error {
  readonly id: number
  /** Of the text, where it is one of ours. */
  declare readonly key?: TextKey
  declare readonly path?: string
  declare readonly failedPermId?: number
  declare readonly extraMsg?: string

  constructor(error: ServerError, { fileName, filePath }: FileHint) {
    const { id, message, extraMessage, failedPermId } = error
    const about = error.failedPermission || (fileName ?? filePath)
    const inOurWords = serverFailure(error)
    super((message || inOurWords?.message || `error ${id}`) + (about ? ` (${about})` : ''))
    this.id = id
    if (inOurWords) this.key = inOurWords.key
    if (fileName) this.name = fileName
    if (filePath) this.path = filePath
    if (failedPermId > 0) this.failedPermId = failedPermId
    if (extraMessage) this.extraMsg = extraMessage
    logSentenceAs(this.key ?? 'serverError', this.message, { id, permission: failedPermId || null })
  }
}

const TEXTS: Record<number, TextKey> = {
  1: 'serverError.internal',
  256: 'serverError.unknownCommand',
  512: 'serverError.noSuchClient',
  513: 'serverError.nicknameInUse',
  514: 'serverError.clientIsHere',
  518: 'serverError.notLoggedIn',
  519: 'connectFailure.identityRefused',
  521: 'connectFailure.tooManyClones',
  524: 'serverError.flooding',
  770: 'serverError.channelNameInUse',
  771: 'serverError.channelNotEmpty',
  772: 'serverError.defaultChannelStays',
  773: 'serverError.defaultChannelMustBePermanent',
  774: 'serverError.channelNeedsPassword',
  777: 'channels.full',
  778: 'serverError.mustStay',
  781: 'channels.passwordWrong',
  1027: 'serverError.serverFull',
  1028: 'serverError.wrongServerPassword',
  1281: 'serverError.emptyResult',
  1282: 'serverError.duplicateEntry',
  1283: 'serverError.noModifications',
  1538: 'serverError.invalidParameter',
  1541: 'serverError.textTooLong',
  1804: 'serverError.noWhisperTargets',
  2050: 'serverError.fileExists',
  2051: 'serverError.noSuchFile',
  2055: 'serverError.notEnoughSpace',
  2056: 'serverError.quotaUsedUp',
  2057: 'serverError.shareUsedUp',
  2058: 'serverError.fileOfAnother',
  2568: 'channels.forbidden',
  3329: 'serverError.banned',
  3331: 'serverError.floodBanned',
  3332: 'serverError.ignoresBans',
  3840: 'serverError.wrongPrivilegeKey',
  4096: 'serverError.invalidHandshake',
  4098: 'serverError.forumUnsupported',
  4099: 'serverError.wrongProof',
  4100: 'forumRefusal.expired',
  4609: 'serverError.queryLoginExists',
  4864: 'serverError.noSuchGroup',
  4865: 'serverError.groupStays',
  4866: 'serverError.lastAdministrator',
  4867: 'serverError.groupIsNoCopy',
  5120: 'serverError.noSuchBot',
  5121: 'serverError.noSuchPlaylist',
  5122: 'serverError.noSuchSong',
  5123: 'serverError.tooManyBots',
  5124: 'serverError.tooManyPlaylists',
  5125: 'serverError.playlistOfBot',
  5126: 'serverError.playlistFull',
  5127: 'serverError.songUnreachable',
  5128: 'serverError.songAddressForbidden',
  5129: 'serverError.songIsPage',
  5130: 'serverError.songUnplayable',
  5131: 'serverError.botStays',
  5200: 'channelVideo.broadcastGone',
  5201: 'video.connectionEnded',
  5202: 'video.tooManyPictures',
  5300: 'serverError.noSuchChannel',
  5301: 'serverError.noSuchBan',
  5302: 'serverError.noSuchPerson',
  5303: 'serverError.noSuchMessage',
  5304: 'serverError.noSuchComplaint',
  5305: 'serverError.noSuchPassword',
  5306: 'serverError.noSuchQueryLogin',
  5307: 'serverError.alwaysEncrypted',
  5308: 'serverError.nicknameMistakable',
  5309: 'serverError.keyOfOwner',
  5310: 'serverError.noRoomLeft',
}

/** An error that the server has only named by its number, in our words. What a server says itself stays. */
export function serverFailure({ id, message, extraMessage }: ServerError): Failure | undefined {
  const key = message ? undefined : TEXTS[id]
  return key && new Failure(key, { details: extraMessage && ` (${detailsInWords(extraMessage)})` })
}

/** Every client reads from these words how long a ban lasts. */
export function detailsInWords(extraMessage: string): string {
  const ban = /^ban (?:expires in (\d+) seconds|does not expire)(.*)$/s.exec(extraMessage)
  if (!ban) return extraMessage
  const [, seconds, reason] = ban
  return (
    (seconds
      ? t('serverError.banEnds', { time: roughTime(Number(seconds), getAppLocale()) })
      : t('serverError.banStays')) + reason
  )
}
