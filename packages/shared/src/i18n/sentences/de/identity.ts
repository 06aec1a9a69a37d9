/**
 * Provides German texts for managing identities and for reading their keys. Most are complete
 * messages, but the default and new names are bare labels, and the deletion text is a question
 * that expects an answer. The two level messages differ in cause: one says the computation ran out
 * of time, the other that {level} is too high to be attempted automatically. The identityKey
 * sentences share one opening and differ only in the parentheses, where {part} names the piece of
 * the key that was expected.
 */
export const identity = {
  'identity.defaultName': 'Standard Identität',
  'identity.deleteConfirm':
    'Die Identität „{name}“ wirklich löschen? Ohne exportierte Datei bist du mit ihr nie wieder auf einem Server.',
  'identity.fileTooLarge': 'Diese Datei ist zu groß für eine Identität. Wähle die Identitätsdatei selbst.',
  'identity.lastOne': 'Mindestens eine Identität muss erhalten bleiben',
  'identity.levelNotReached': 'Identitäts-Sicherheitslevel {level} konnte nicht rechtzeitig berechnet werden',
  'identity.levelTooHigh':
    'Identitäts-Sicherheitslevel {level} ist zu hoch für die automatische Verbesserung',
  'identity.newName': 'Neue Identität',
  'identity.noOffset': 'Identität hat keinen gültigen Key-Offset und kann nicht exportiert werden',
  'identity.notFound': 'Identität nicht gefunden',
  'identity.offsetTooLarge':
    'Identitäts-Offset ist ungültig oder zu groß — bitte die Originaldatei aus TeamSpeak / RizAreze erneut exportieren',
  'identity.oldFormat':
    'Diese Identität stammt aus dem alten Speicherformat. Bitte die TS3-Identitätsdatei einmal neu importieren.',
  'identity.unreadable':
    'Deine Identitäten lassen sich nicht mehr lesen, darum hast du eine neue: Server halten dich für jemand anderen, ohne die Rechte, die du hattest. Hast du die alte exportiert, dann importiere sie wieder. Die beschädigte Datei liegt noch in {folder}.',

  'identityKey.noScalar': 'TomCrypt-Schlüssel konnte nicht gelesen werden (privater Skalar fehlt)',
  'identityKey.notP256': 'TomCrypt-Schlüssel konnte nicht gelesen werden (nur P-256 unterstützt)',
  'identityKey.notPrivate': 'TomCrypt-Schlüssel konnte nicht gelesen werden (kein Private-Key-Flag)',
  'identityKey.partMissing': 'TomCrypt-Schlüssel konnte nicht gelesen werden ({part} erwartet)',
}
