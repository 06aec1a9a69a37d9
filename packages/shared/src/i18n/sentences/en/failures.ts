import type { failures as german } from '../de/failures.ts'

export const failures: Record<keyof typeof german, string> = {
  'bookmarks.invalidFile': 'This file holds no bookmarks',
  'bookmarks.noneInFile': 'No valid bookmarks found',
  'bookmarks.unnamed': 'Bookmark',
  'bookmarks.unreadable':
    'Your bookmarks cannot be read any more, so their list begins anew. If you have exported them, import them again. The damaged file is kept in {folder}.',
  'changelog.missing': 'No changelog was found.',

  'commandError.avatarLimit': '{size} ({bytes} bytes)',
  'commandError.avatarTooLarge':
    'Avatar upload refused: {permission} (limit {limit}). The value is in bytes — set 1048576 for 1 MiB, or -1 for no limit.',
  'commandError.avatarUnlimited': 'unlimited (-1)',
  'commandError.line': 'Error ({id}): {reason}',
  'commandError.permissionMissing': 'Insufficient client permissions. Missing permission: {permission}',
  'commandError.timeout': 'The server did not answer in time ({command}). Try again.',
  'commandError.tooLong': 'That is too much text at once. Shorten it and try again.',
  'commandError.unknown': 'Unknown error',

  'connectFailure.alreadyConnected':
    'The server refuses the connection: this identity is already connected. End the other session, or wait a moment and try again.',
  'connectFailure.code': 'Connect error {code}',
  'connectFailure.handshake': 'Handshake failed{reason}',
  'connectFailure.hungUp': 'The server ended the connection during the login. Try again later.',
  'connectFailure.identityRefused': 'The server could not validate the identity',
  'connectFailure.invalidPort': 'There is no port {port}. Ports go from 1 to 65535.',
  'connectFailure.levelNeeded': 'The server demands identity security level {level}',
  'connectFailure.noAddress':
    'This is no server address. Enter a name or an IP address, with a port as in “voice.example.com:9987”.',
  'connectFailure.noChallenge': 'The server did not say how the identity is to prove itself',
  'connectFailure.noServer':
    'No server is running at {address}. Check the address and port, or try again later.',
  'connectFailure.noVoiceServer': 'What answers at {address} is no voice server. Check the address and port.',
  'connectFailure.proof': 'The identity proof failed{reason}',
  'connectFailure.superseded': 'Connecting was cancelled',
  'connectFailure.timeout':
    'The server does not answer, or did not complete the handshake. Check the address and port, or try again later.',
  'connectFailure.tooEarly': 'Handshake incomplete (clientinit too early). Please connect again.',
  'connectFailure.tooManyClones':
    'The server refuses the connection: too many connections at once (max clones)',
  'connectFailure.tooManyFromHardware':
    'The server refuses the connection: too many clients with this hardware id (max clones)',
  'connectFailure.unknownHost':
    'The name “{host}” cannot be found. Check its spelling and your internet connection.',
  'connectFailure.unreachable':
    '{address} cannot be reached. Check the address and your internet connection.',

  'connectionEnd.lost': 'The server can no longer be reached.',
  'connectionEnd.tooMuch': 'The server has announced more than memory can hold.',
  'connectionEnd.tooSlow': 'The line to the server is too slow.',
  'connectionEnd.unreadable': 'The server sent something that cannot be read.',

  'files.invalidWrite': 'Invalid write request',
  'fileTransfer.incomplete': 'The file transfer broke off ({received} of {size}). Try again.',
  'fileTransfer.noHost': 'It is not known where the server keeps its files',
  'fileTransfer.timeout': 'The file transfer has stood still for 30 seconds. Try again.',

  'forumRefusal.expired': 'The forum identity has expired. Please log in to the forum again.',
  'forumRefusal.handshake': 'The server does not accept the forum identity (invalid handshake)',
  'forumRefusal.other': 'The server does not accept the forum identity (id={id})',
  'forumRefusal.plain': 'The server does not accept the forum identity',
  'forumRefusal.proof':
    'The server does not accept the forum identity (signature check failed — server key ≠ Brondal forum key?)',
  'forumRefusal.silence':
    'The server does not accept the forum identity (no answer to the forum handshake — often a foreign RizAreze forum key or a timeout)',
  'forumRefusal.unsupported':
    'The server does not accept the forum identity (forum login not supported on this server / another forum key)',

  'natives.notLoaded': 'The connection module cannot be loaded: {reason}',
  'natives.sharedLibraryMissing':
    '{reason} (missing shared library beside the natives: libwebrtc-audio-processing-1.so.3 / libabsl_*.so — build the AppImage again or install the package libwebrtc-audio-processing-1-3)',
  'natives.windowsRuntimeMissing':
    '{reason} (missing MSVC runtime: vcruntime140.dll / msvcp140.dll beside the natives)',

  'serverError.banEnds': '{time} left',
  'serverError.banStays': 'for good',
  'serverError.banned': 'You are banned from this server{details}',
  'serverError.botStays': 'Music bots cannot be kicked or banned. Delete the bot if it is to go.',
  'serverError.channelNameInUse': 'There is a channel of this name already. Choose another one.',
  'serverError.channelNeedsPassword': 'You may only make channels with a password',
  'serverError.channelNotEmpty': 'The channel is not empty',
  'serverError.clientIsHere': 'This person is on the server right now',
  'serverError.defaultChannelMustBePermanent': 'The default channel must be permanent and without a password',
  'serverError.defaultChannelStays': 'The default channel cannot be deleted',
  'serverError.duplicateEntry': 'There is one like this already',
  'serverError.emptyResult': 'No entries',
  'serverError.fileExists': 'There is a file of this name already',
  'serverError.fileOfAnother': 'Give your file another name: somebody else has uploaded this one',
  'serverError.floodBanned': 'You are banned because too much came at once{details}',
  'serverError.flooding': 'That was too much at once. Wait a moment.',
  'serverError.forumUnsupported': 'The server knows no forum identities',
  'serverError.groupIsNoCopy': 'Nothing is copied onto this group: all administrators would lose rights',
  'serverError.groupStays': 'This group is needed and stays',
  'serverError.ignoresBans':
    'This person may ignore bans and would be back at once. Take that right away first.',
  'serverError.internal': 'Internal error of the server',
  'serverError.invalidHandshake': 'Invalid handshake',
  'serverError.invalidParameter': 'Invalid value{details}',
  'serverError.keyOfOwner':
    'Whoever reads this privilege key can become administrator. Enter it under Permissions → Use privilege key.',
  'serverError.lastAdministrator': 'This is the last administrator. Appoint another one first.',
  'serverError.mustStay': 'You have to stay in this channel',
  'serverError.nicknameInUse': 'Somebody has this nickname already. Choose another one.',
  'serverError.nicknameMistakable':
    'This nickname can be read as that of somebody whom this server knows. Choose another one, or write it with more common letters.',
  'serverError.noModifications': 'Nothing has changed',
  'serverError.noRoomLeft': 'There is no room left for this right now',
  'serverError.noSuchBan': 'This ban no longer exists',
  'serverError.noSuchBot': 'This music bot is gone',
  'serverError.noSuchChannel': 'This channel no longer exists',
  'serverError.noSuchClient': 'This person is not on the server',
  'serverError.noSuchComplaint': 'This complaint no longer exists',
  'serverError.noSuchFile': 'File not found',
  'serverError.noSuchGroup': 'This group no longer exists',
  'serverError.noSuchMessage': 'This message no longer exists',
  'serverError.noSuchPassword': 'This temporary password no longer exists',
  'serverError.noSuchPerson': 'The server no longer knows this person',
  'serverError.noSuchPlaylist': 'This playlist is gone',
  'serverError.noSuchQueryLogin': 'This query login no longer exists',
  'serverError.alwaysEncrypted': 'This server always encrypts voice',
  'serverError.noSuchSong': 'This song is no longer in the playlist',
  'serverError.noWhisperTargets': 'Nobody hears the whisper',
  'serverError.notEnoughSpace': 'The server has no space left for files',
  'serverError.notLoggedIn': 'You are not logged in to the server',
  'serverError.other': 'Server error {id}',
  'serverError.playlistFull': 'There is no room for another song. Remove one first.',
  'serverError.playlistOfBot': 'This playlist belongs to a music bot and goes only with it',
  'serverError.queryLoginExists': 'There is a query login of this name already',
  'serverError.quotaUsedUp': 'That is more than is left of your quota for this month',
  'serverError.serverFull': 'The server is full. Try again later.',
  'serverError.shareUsedUp': 'This server has no more space for your files. Administrators can make room.',
  'serverError.songAddressForbidden': 'The server plays nothing from its own network',
  'serverError.songIsPage':
    'This address leads to a web page. Enter the address of an MP3 file or an MP3 stream.',
  'serverError.songUnplayable': 'This cannot be played. Music bots play MP3.',
  'serverError.songUnreachable':
    'The server finds nothing at this address{details}. Check whether it is right.',
  'serverError.textTooLong': 'The text is too long{details}',
  'serverError.tooManyBots': 'The server has no room for more music bots',
  'serverError.tooManyPlaylists': 'The server has no room for more playlists',
  'serverError.unknownCommand': 'The server does not know this command',
  'serverError.wrongPrivilegeKey': 'The privilege key is invalid',
  'serverError.wrongProof': 'The identity proof does not fit',
  'serverError.wrongServerPassword': 'The server password is missing or wrong. Enter it when you connect.',

  'settings.notSaved':
    'This lasts only until the program ends, because it cannot be saved ({reason}). Check whether the disk has space left.',

  'system.diskFaulty': 'the disk has a fault',
  'system.diskFull': 'the disk is full',
  'system.failed': 'That did not work ({reason}).',
  'system.inUse': 'another program is using it',
  'system.missing': 'a file or a folder is missing',
  'system.noAccess': 'access is denied there',
}
