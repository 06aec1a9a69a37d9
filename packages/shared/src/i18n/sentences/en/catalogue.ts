import type { catalogue as german } from '../de/catalogue.ts'

export const catalogue: Record<keyof typeof german, string> = {
  'archive.hasPassword': 'The archive has a password. Unpack it yourself and import the folder.',
  'archive.isPage': 'The download is a web page, not an archive (check the URL/API).',
  'archive.notUnpacked': 'The archive cannot be unpacked ({reason}). Check whether the disk has space left.',
  'archive.tooLarge': 'Unpacked, the archive would be larger than {size}. Check whether it is the right one.',
  'archive.tooManyFiles': 'The archive holds more than {count} files. Check whether it is the right one.',
  'archive.unreadable': 'This is no ZIP or TAR archive, or it is damaged. Download it again.',

  'catalogue.failed': 'Pack catalog error ({status})',
  'catalogue.invalid': 'Pack catalog: invalid answer ({status})',
  'catalogue.tooSlow': 'The pack catalog answers too slowly',

  'download.failed': 'Download failed ({status})',
  'download.notEncrypted': '{host} offers this only unencrypted, so it is not downloaded.',
  'download.notSaved': 'The download cannot be saved ({reason}). Check whether the disk has space left.',
  'download.tooLarge': 'The download is larger than {size} and was cancelled.',
  'download.tooSlow': 'The download took too long',

  'folder.holdsTarget':
    '“{folder}” also holds the folder that it would be copied to. Put only what you want to import into a folder of its own.',
  'folder.notCopied': '“{folder}” cannot be copied ({reason}). Check whether the disk has space left.',
  'folder.tooLarge':
    '“{folder}” is larger than {size}. Put only what you want to import into a folder of its own.',
  'folder.tooManyFiles':
    '“{folder}” holds more than {count} files. Put only what you want to import into a folder of its own.',
}
