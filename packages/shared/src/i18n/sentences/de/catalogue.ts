/**
 * Holds the German wording for fetching and importing packs: unpacking an archive, asking the pack
 * catalogue, downloading, and copying a folder. The values are plain strings, so the names in
 * braces stay as literal text here and must be filled in by whoever shows the sentence. Where a
 * sentence says "mehr als" or "größer als", {count} and {size} stand for the limit and not for
 * what was found: a limit of 500 reads "mehr als 500 Dateien". {reason} sits in parentheses inside
 * a sentence, so it needs a fragment without a full stop, such as "der Datenträger ist voll".
 */
export const catalogue = {
  'archive.hasPassword': 'Das Archiv hat ein Passwort. Entpacke es selbst und importiere den Ordner.',
  'archive.isPage': 'Download lieferte HTML statt eines Archivs (URL/API prüfen).',
  'archive.notUnpacked':
    'Das Archiv kann nicht entpackt werden ({reason}). Prüfe, ob auf der Festplatte noch Platz ist.',
  'archive.tooLarge': 'Entpackt wäre das Archiv größer als {size}. Prüfe, ob es das richtige ist.',
  'archive.tooManyFiles': 'Im Archiv sind mehr als {count} Dateien. Prüfe, ob es das richtige ist.',
  'archive.unreadable':
    'Das ist kein ZIP- oder TAR-Archiv, oder es ist beschädigt. Lade es noch einmal herunter.',

  'catalogue.failed': 'Pack-Katalog-Fehler ({status})',
  'catalogue.invalid': 'Pack-Katalog: ungültige Antwort ({status})',
  'catalogue.tooSlow': 'Pack-Katalog antwortet zu langsam',

  'download.failed': 'Download fehlgeschlagen ({status})',
  'download.notEncrypted': '{host} bietet das nur unverschlüsselt an, darum wird es nicht heruntergeladen.',
  'download.notSaved':
    'Der Download kann nicht gespeichert werden ({reason}). Prüfe, ob auf der Festplatte noch Platz ist.',
  'download.tooLarge': 'Der Download ist größer als {size} und wurde abgebrochen.',
  'download.tooSlow': 'Download-Zeitüberschreitung',

  'folder.holdsTarget':
    'In „{folder}“ liegt auch der Ordner, in den kopiert würde. Lege nur das, was du importieren willst, in einen eigenen Ordner.',
  'folder.notCopied':
    '„{folder}“ kann nicht kopiert werden ({reason}). Prüfe, ob auf der Festplatte noch Platz ist.',
  'folder.tooLarge':
    '„{folder}“ ist größer als {size}. Lege nur das, was du importieren willst, in einen eigenen Ordner.',
  'folder.tooManyFiles':
    'In „{folder}“ sind mehr als {count} Dateien. Lege nur das, was du importieren willst, in einen eigenen Ordner.',
}
