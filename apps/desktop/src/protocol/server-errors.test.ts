import { type ErrorName, Refusal } from '@brondal/voice-server/errors.ts'
import { expect, test } from 'vitest'
import { stringifyRow } from './rows.ts'
import { CommandError, readServerError } from './server-errors.ts'

/** All of them: an error that our own server adds does not compile until it stands here, too. */
const ERRORS: Record<ErrorName, 1> = {
  ...{
    internal: 1,
    unknownCommand: 1,
    noSuchClient: 1,
    nicknameInUse: 1,
    nicknameMistakable: 1,
    notLoggedIn: 1,
    identityRefused: 1,
  },
  ...{ tooManyClones: 1, flooding: 1, channelNameInUse: 1, channelNotEmpty: 1, defaultChannelStays: 1 },
  ...{ defaultChannelMustBePermanent: 1, channelFull: 1, wrongChannelPassword: 1, serverFull: 1 },
  ...{ wrongServerPassword: 1, emptyResult: 1, noModifications: 1, invalidParameter: 1, noWhisperTargets: 1 },
  ...{ textTooLong: 1, channelNeedsPassword: 1 },
  ...{ fileExists: 1, noSuchFile: 1, notEnoughSpace: 1, missingPermission: 1, banned: 1, floodBanned: 1 },
  ...{ wrongPrivilegeKey: 1, keyOfOwner: 1, invalidHandshake: 1, wrongProof: 1, loginUnproven: 1 },
  ...{ outdatedAccountData: 1 },
  ...{ clientIsHere: 1, duplicateEntry: 1, queryLoginExists: 1, noSuchGroup: 1, groupStays: 1 },
  ...{ noSuchBot: 1, noSuchPlaylist: 1, noSuchSong: 1, tooManyBots: 1, tooManyPlaylists: 1, botStays: 1 },
  ...{ playlistOfBot: 1, playlistFull: 1, songUnreachable: 1, songAddressForbidden: 1, songIsPage: 1 },
  ...{ songUnplayable: 1, mustStay: 1, quotaUsedUp: 1, shareUsedUp: 1, ignoresBans: 1 },
  ...{ lastAdministrator: 1, groupIsNoCopy: 1, noRoomLeft: 1 },
  ...{ noSuchBroadcast: 1, videoConnectionEnded: 1, tooManyPictures: 1 },
  ...{ fileOfAnother: 1, noSuchChannel: 1, noSuchBan: 1, noSuchPerson: 1, noSuchMessage: 1 },
  ...{ noSuchComplaint: 1, noSuchPassword: 1, noSuchQueryLogin: 1, alwaysEncrypted: 1 },
}

test('each number that our own server answers with has words', () => {
  const wordless = (Object.keys(ERRORS) as ErrorName[]).filter((name) => {
    const { id } = new Refusal(name).row
    return !new CommandError(readServerError(stringifyRow({ id })), {}).key
  })
  expect(wordless).toEqual([])
})

test.each([
  {
    row: { id: 3331, extra_msg: 'ban expires in 30 seconds: x' },
    says: /gebannt.* \(noch 30 Sekunden: x\)$/,
  },
  { row: { id: 3331, extra_msg: 'ban expires in 3579 seconds' }, says: /\(noch 60 Minuten\)$/ },
  { row: { id: 3329, extra_msg: 'ban does not expire' }, says: /gebannt \(auf Dauer\)$/ },
  { row: { id: 1538, extra_msg: 'cid' }, says: /^Ungültige Angabe \(cid\)$/ },
  { row: { id: 1538 }, says: /^Ungültige Angabe$/ },
  { row: { id: 1538, msg: 'invalid parameter', extra_msg: 'cid' }, says: /^invalid parameter$/ },
])('the error $row says $says', ({ row, says }) => {
  expect(new CommandError(readServerError(stringifyRow(row)), {}).message).toMatch(says)
})
