import type { identity as german } from '../de/identity.ts'

export const identity: Record<keyof typeof german, string> = {
  'identity.defaultName': 'Standard Identity',
  'identity.deleteConfirm':
    'Really delete the identity “{name}”? Without an exported file you can never be on a server with it again.',
  'identity.fileTooLarge': 'This file is too large for an identity. Choose the identity file itself.',
  'identity.lastOne': 'At least one identity has to stay',
  'identity.levelNotReached': 'Identity security level {level} could not be computed in time',
  'identity.levelTooHigh': 'Identity security level {level} is too high for the automatic improvement',
  'identity.newName': 'New identity',
  'identity.noOffset': 'The identity has no valid key offset and cannot be exported',
  'identity.notFound': 'Identity not found',
  'identity.offsetTooLarge':
    'The identity offset is invalid or too large — please export the original file from TeamSpeak / RizAreze again',
  'identity.oldFormat':
    'This identity comes from the old storage format. Please import the TS3 identity file once more.',
  'identity.unreadable':
    'Your identities cannot be read any more, so you have a new one: servers take you for somebody else, without the rights that you had. If you have exported the old one, import it again. The damaged file is kept in {folder}.',

  'identityKey.noScalar': 'RizAreze identity key unreadable (private scalar missing)',
  'identityKey.notP256': 'RizAreze identity key unreadable (only P-256 supported)',
  'identityKey.notPrivate': 'RizAreze identity key unreadable (no private key flag)',
  'identityKey.partMissing': 'RizAreze identity key unreadable ({part} expected)',
}
