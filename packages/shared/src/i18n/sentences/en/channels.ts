import type { channels as german } from '../de/channels.ts'

export const channels: Record<keyof typeof german, string> = {
  'avatars.notAllowed':
    'Avatar upload not allowed: i_client_max_avatar_filesize is 0. Set the value in bytes in the permission editor (such as 1048576 for 1 MiB, or -1 for no limit).',
  'avatars.tooLarge':
    'The avatar is too large: {size} after scaling, {limit} allowed (i_client_max_avatar_filesize). Raise the permission value or set -1.',
  'avatars.tooLargeToShow': 'The avatar has {size}, which is too large to load.',
  'avatars.uploaded': 'Avatar uploaded',

  'channelEdit.created': 'Channel "{name}" created',
  'channelEdit.deleted': 'Channel "{name}" deleted',
  'channelEdit.descriptionHidden':
    'The description could not be read. You cannot edit it, so that nothing is lost.',
  'channelEdit.invalidParent': 'Invalid parent channel',
  'channelDescription.replace': 'While you were writing, somebody changed the description. Replace it?',
  'channelDescription.unclaimed':
    'The window of the new channel has closed. Copy the text if you still need it.',
  'channelEdit.notAnnounced': 'The server did not announce the new channel.',
  'channelEdit.notLoaded': 'The channel properties could not be loaded',
  'channelEdit.powersIncomplete': 'Channel saved, but needed powers are incomplete:\n{reasons}',
  'channelEdit.saved': 'Channel updated',
  'channelEdit.tooLong': '{field} at most {limit} characters',

  'channelFiles.deleted': 'File "{name}" deleted',
  'channelFiles.downloaded': 'File "{name}" downloaded',
  'channelFiles.fileEmpty': 'The file is empty',
  'channelFiles.invalidFolderName': 'Invalid folder name',
  'channelFiles.invalidNewName': 'Invalid name',
  'channelFiles.noSongs': 'There is no music here. Upload some from the menu of the channel: “{entry}”.',
  'channelFiles.notAFile': 'This is not a file',
  'channelFiles.replace': 'Replace',
  'channelFiles.replaceOne': '“{name}” already exists here. Replace it?',
  'channelFiles.replaceSeveral': '{count} of these files already exist here. Replace them?',
  'channelFiles.several': '{count} files',
  'channelFiles.uploaded': 'File "{name}" uploaded',

  'fileTransfer.badKey': 'The server answers with something that is no key for a file.',
  'fileTransfer.brokenOff': 'The file transfer broke off. Try again.',
  'fileTransfer.diskFull': 'The disk is full. Make room, or save the file somewhere else.',
  'fileTransfer.fileGone': 'The file is no longer there.',
  'fileTransfer.fileLocked':
    'The file cannot be read. Check whether you may open it, and whether another program uses it.',
  'fileTransfer.fileShrank': 'The file became shorter while it was sent. Try again.',
  'fileTransfer.folderGone': 'This folder no longer exists. Choose another one.',
  'fileTransfer.folderLocked': 'You may not write to this folder. Choose another one.',
  'fileTransfer.unconfirmed':
    'The server did not confirm that the whole file has arrived. Check whether it is in the list.',
  'fileTransfer.unreachable': 'The server accepts no file transfers at the moment. Try again later.',
}
