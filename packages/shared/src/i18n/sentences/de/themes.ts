/**
 * Covers importing, finding and opening UI themes in German. Two entries are short labels for a
 * file type and a title, the rest full sentences. When the folder cannot be opened, {path} shows
 * its place so that people can go there themselves.
 */
export const themes = {
  'theme.decidesScheme':
    'Dein UI-Theme „{name}“ legt das Farbschema fest. Deine Wahl gilt wieder, wenn du es deaktivierst.',
  'theme.fileType': 'Theme',
  'theme.filesMissing': 'Ordner erkannt, aber keine theme.css / theme.json gefunden.',
  'theme.folderNotOpened': 'Der Ordner kann nicht geöffnet werden. Er liegt hier: {path}',
  'theme.importTitle': 'UI-Theme importieren',
  'theme.invalidId': 'Ungültige Theme-ID',
  'theme.notATheme': 'Kein gültiges UI-Theme (theme.css / theme.json fehlt).',
  'theme.notFound': 'Theme nicht gefunden: {id}',
  'theme.notSaved':
    'Das UI-Theme kann nicht gespeichert werden ({reason}). Prüfe, ob auf der Festplatte noch Platz ist.',
  'theme.tooLarge': '„{file}“ ist größer als {size}. Das kann kein UI-Theme sein.',
  'theme.unsupported':
    'Dieses Format kann nicht importiert werden. Wähle ein ZIP oder die theme.css eines Ordners.',
}
