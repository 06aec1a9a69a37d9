import type { places as german } from '../de/places.ts'

export const places: Record<keyof typeof german, string> = {
  'serverList.failed': 'The server list reports an error ({address})',
  'serverList.invalid': 'The server list sent something that cannot be read ({address})',
  'serverList.refused': 'The server list answered with HTTP {status} ({address})',
  'serverList.tooSlow': 'The server list has not answered within {seconds} s ({address})',

  'serverNicknames.failed': 'The server nickname service failed ({status})',
  'serverNicknames.invalid': 'The server nickname service sent something that cannot be read ({status})',
  'serverNicknames.needsLogin': 'Log in to your forum account to manage server nicknames',
  'serverNicknames.notCreated': 'The server nickname could not be created',
  'serverNicknames.notDeleted': 'The server nickname could not be deleted',
  'serverNicknames.notFound': 'There is no server with the nickname "{nickname}"',
  'serverNicknames.notListed': 'The server nicknames could not be loaded',
  'serverNicknames.notUpdated': 'The server nickname could not be changed',
  'serverNicknames.resolving': 'Looking up the nickname {nickname}',
  'serverNicknames.tooSlow': 'The server nickname service answers too slowly',
}
