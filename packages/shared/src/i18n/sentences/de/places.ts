/** How servers are found: by their nicknames, and in the public list. */
export const places = {
  'serverList.failed': 'Weblist-API meldete einen Fehler ({address})',
  'serverList.invalid': 'Weblist-Antwort ungültig ({address})',
  'serverList.refused': 'Weblist HTTP {status} ({address})',
  'serverList.tooSlow': 'Weblist-Timeout nach {seconds}s ({address})',

  'serverNicknames.failed': 'Server-Nickname-API-Fehler ({status})',
  'serverNicknames.invalid': 'Server-Nickname-API: ungültige Antwort ({status})',
  'serverNicknames.needsLogin': 'Forum-Login erforderlich, um Server-Nicknames zu verwalten',
  'serverNicknames.notCreated': 'Server-Nickname konnte nicht angelegt werden',
  'serverNicknames.notDeleted': 'Server-Nickname konnte nicht gelöscht werden',
  'serverNicknames.notFound': 'Server-Nickname „{nickname}“ nicht gefunden',
  'serverNicknames.notListed': 'Server-Nicknames konnten nicht geladen werden',
  'serverNicknames.notUpdated': 'Server-Nickname konnte nicht aktualisiert werden',
  'serverNicknames.resolving': 'Versuche den Nicknamen {nickname} aufzulösen',
  'serverNicknames.tooSlow': 'Server-Nickname-API antwortet zu langsam',
}
