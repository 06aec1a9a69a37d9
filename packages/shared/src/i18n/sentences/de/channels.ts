/**
 * Gives the German wording for avatars, for creating and editing channels, for the files in a
 * channel and for their transfer. The fileTransfer keys are split between this object and
 * failures, which de.ts spreads later, so a key added to both would silently take its text from
 * failures. The avatar limit counts bytes: 1048576 is 1024 × 1024, or 1 MiB, while 0 forbids
 * uploads and -1 lifts the limit. Replacing files has two sentences, one with {name} for a single
 * file and one with {count} for several. The powers message breaks the line before {reasons}, so
 * its display must keep line breaks.
 */
export const channels = {
  'avatars.notAllowed':
    'Avatar-Upload nicht erlaubt: i_client_max_avatar_filesize ist 0. Wert in der Rechteverwaltung in Bytes setzen (z.B. 1048576 für 1 MiB, oder -1 unbegrenzt).',
  'avatars.tooLarge':
    'Avatar zu groß: nach Skalierung {size}, erlaubt {limit} (i_client_max_avatar_filesize). Bitte Rechtewert erhöhen oder -1 setzen.',
  'avatars.tooLargeToShow': 'Der Avatar ist mit {size} zu groß, um ihn zu laden.',
  'avatars.uploaded': 'Avatar hochgeladen',

  'channelEdit.created': 'Channel „{name}“ erstellt',
  'channelEdit.deleted': 'Channel „{name}“ gelöscht',
  'channelEdit.descriptionHidden':
    'Die Beschreibung ließ sich nicht lesen. Damit nichts verloren geht, kannst du sie nicht bearbeiten.',
  'channelEdit.invalidParent': 'Ungültiger Parent-Channel',
  'channelDescription.replace':
    'Während du geschrieben hast, hat jemand die Beschreibung geändert. Ersetzen?',
  'channelDescription.unclaimed':
    'Das Fenster des neuen Channels ist geschlossen. Kopiere den Text, wenn du ihn noch brauchst.',
  'channelEdit.notAnnounced': 'Der Server hat den neuen Channel nicht gemeldet.',
  'channelEdit.notLoaded': 'Channel-Eigenschaften konnten nicht geladen werden',
  'channelEdit.powersIncomplete': 'Channel gespeichert, aber Needed Powers unvollständig:\n{reasons}',
  'channelEdit.saved': 'Channel aktualisiert',
  'channelEdit.tooLong': '{field} höchstens {limit} Zeichen',

  'channelFiles.deleted': 'Datei „{name}“ gelöscht',
  'channelFiles.downloaded': 'Datei „{name}“ heruntergeladen',
  'channelFiles.fileEmpty': 'Datei ist leer',
  'channelFiles.invalidFolderName': 'Ungültiger Ordnername',
  'channelFiles.invalidNewName': 'Ungültiger Name',
  'channelFiles.noSongs':
    'Hier liegt keine Musik. Hochladen kannst du sie über das Menü des Channels: „{entry}“.',
  'channelFiles.notAFile': 'Das ist keine Datei',
  'channelFiles.replace': 'Ersetzen',
  'channelFiles.replaceOne': '„{name}“ gibt es hier schon. Ersetzen?',
  'channelFiles.replaceSeveral': '{count} dieser Dateien gibt es hier schon. Ersetzen?',
  'channelFiles.several': '{count} Dateien',
  'channelFiles.uploaded': 'Datei „{name}“ hochgeladen',

  'fileTransfer.badKey': 'Der Server antwortet mit etwas, das kein Schlüssel für eine Datei ist.',
  'fileTransfer.brokenOff': 'Die Dateiübertragung ist abgebrochen. Versuche es noch einmal.',
  'fileTransfer.diskFull':
    'Auf dem Datenträger ist kein Platz mehr. Schaffe Platz oder speichere die Datei woanders.',
  'fileTransfer.fileGone': 'Die Datei ist nicht mehr da.',
  'fileTransfer.fileLocked':
    'Die Datei lässt sich nicht lesen. Prüfe, ob du sie öffnen darfst und ob ein anderes Programm sie benutzt.',
  'fileTransfer.fileShrank':
    'Die Datei ist während der Übertragung kürzer geworden. Versuche es noch einmal.',
  'fileTransfer.folderGone': 'Diesen Ordner gibt es nicht mehr. Wähle einen anderen.',
  'fileTransfer.folderLocked': 'In diesen Ordner darfst du nicht schreiben. Wähle einen anderen.',
  'fileTransfer.unconfirmed':
    'Der Server hat nicht bestätigt, dass die ganze Datei angekommen ist. Sieh nach, ob sie in der Liste steht.',
  'fileTransfer.unreachable':
    'Der Server nimmt gerade keine Dateiübertragungen an. Versuche es später noch einmal.',
}
