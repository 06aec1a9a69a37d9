/**
 * Supplies German sentences for failed requests to a host; three name it through {host}, while the
 * one about length stands alone.
 */
export const community = {
  'community.certificateDate':
    'Das Zertifikat von {host} ist abgelaufen oder gilt noch nicht. Prüfe Datum und Uhrzeit dieses Computers.',
  'community.notEncrypted':
    'Passwörter und Schlüssel gehen nur verschlüsselt hinaus, und {host} bietet das nicht an.',
  'community.tooLong': 'Die Antwort ist zu lang.',
  'community.unreachable': '{host} ist nicht erreichbar. Prüfe deine Internetverbindung.',
}
