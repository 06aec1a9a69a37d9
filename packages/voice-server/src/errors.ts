import { permissionId } from './permission-ids.ts'

/** The error ids that clients know, with the text that goes with each. */
const ERRORS = {
  internal: [1, 'internal server error'],
  unknownCommand: [256, 'command not found'],
  noSuchClient: [512, 'invalid clientID'],
  nicknameInUse: [513, 'nickname is already in use'],
  notLoggedIn: [518, 'not logged in'],
  identityRefused: [519, 'could not validate client identity'],
  tooManyClones: [521, 'too many clones already connected'],
  flooding: [524, 'client is flooding'],
  channelNameInUse: [770, 'channel name is already in use'],
  channelNotEmpty: [771, 'channel is not empty'],
  defaultChannelStays: [772, 'the default channel cannot be deleted'],
  defaultChannelMustBePermanent: [773, 'the default channel must be permanent and without a password'],
  channelNeedsPassword: [774, 'the channel needs a password'],
  channelFull: [777, 'channel maxclient reached'],
  wrongChannelPassword: [781, 'invalid channel password'],
  serverFull: [1027, 'server maxclient reached'],
  wrongServerPassword: [1028, 'invalid server password'],
  emptyResult: [1281, 'database empty result set'],
  noModifications: [1283, 'no modifications'],
  invalidParameter: [1538, 'invalid parameter'],
  textTooLong: [1541, 'invalid parameter size'],
  noWhisperTargets: [1804, 'no whisper targets'],
  mustStay: [778, 'you have to stay in this channel'],
  fileExists: [2050, 'file already exists'],
  noSuchFile: [2051, 'file not found'],
  notEnoughSpace: [2055, 'no space left for files'],
  quotaUsedUp: [2056, 'the quota for files is used up'],
  shareUsedUp: [2057, 'your share of the room for files is used up'],
  fileOfAnother: [2058, 'somebody else has uploaded this file'],
  missingPermission: [2568, 'insufficient client permissions'],
  banned: [3329, 'you are banned'],
  floodBanned: [3331, 'flood ban'],
  ignoresBans: [3332, 'this client ignores bans'],
  wrongPrivilegeKey: [3840, 'invalid privilege key'],
  invalidHandshake: [4096, 'invalid handshake'],
  loginUnproven: [4098, 'accounts need a newer version of the program'],
  wrongProof: [4099, 'the identity proof does not fit'],
  outdatedAccountData: [4100, 'the account data is outdated'],
  clientIsHere: [514, 'client is on the server'],
  duplicateEntry: [1282, 'duplicate entry'],
  queryLoginExists: [4609, 'query login already exists'],
  noSuchGroup: [4864, 'invalid group id'],
  groupStays: [4865, 'this group cannot be deleted'],
  lastAdministrator: [4866, 'the last administrator stays'],
  groupIsNoCopy: [4867, 'nothing is copied onto this group'],
  noSuchBot: [5120, 'invalid music bot id'],
  noSuchPlaylist: [5121, 'invalid playlist id'],
  noSuchSong: [5122, 'invalid song id'],
  tooManyBots: [5123, 'the server has no room for another music bot'],
  playlistOfBot: [5125, 'a music bot plays this playlist'],
  playlistFull: [5126, 'no room for another song'],
  songUnreachable: [5127, 'nothing to play at this address'],
  songAddressForbidden: [5128, 'the server plays nothing from its own network'],
  songIsPage: [5129, 'this address leads to a web page'],
  songUnplayable: [5130, 'only MP3 can be played'],
  botStays: [5131, 'music bots can only be deleted'],
  noSuchBroadcast: [5200, 'broadcast does not exist'],
  videoConnectionEnded: [5201, 'the connection for pictures has ended'],
  tooManyPictures: [5202, 'no more than eight pictures at once'],
  noSuchChannel: [5300, 'this channel is gone'],
  noSuchBan: [5301, 'this ban is gone'],
  noSuchPerson: [5302, 'the server no longer knows this person'],
  noSuchMessage: [5303, 'this message is gone'],
  noSuchComplaint: [5304, 'this complaint is gone'],
  noSuchPassword: [5305, 'this temporary password is gone'],
  noSuchQueryLogin: [5306, 'this query login is gone'],
  alwaysEncrypted: [5307, 'what people say is always encrypted'],
  nicknameMistakable: [5308, 'this nickname can be read as that of somebody else'],
  keyOfOwner: [5309, 'whoever reads this privilege key becomes administrator'],
  noRoomLeft: [5310, 'no room left for this'],
  tooManyPlaylists: [5124, 'the server has no room for another playlist'],
} as const
export type ErrorName = keyof typeof ERRORS

/** Ends a command with an error that its sender gets to see. */
export class Refusal extends Error {
  readonly row: Record<string, string | number>

  constructor(name: ErrorName, details: { extra?: string | number; permission?: string } = {}) {
    const [id, text] = ERRORS[name]
    super(text)
    this.row = { id, msg: text }
    if (details.extra !== undefined) this.row.extra_msg = details.extra
    if (details.permission) {
      this.row.failed_permid = permissionId(details.permission)
      this.row.failed_permsid = details.permission
    }
  }
}
