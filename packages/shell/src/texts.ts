/** What the shell says by itself. Everything else comes from the application. */
const english = {
  ok: 'OK',
  cancel: 'Cancel',
  open: 'Open',
  save: 'Save',
  choose: 'Choose',
  home: 'Home folder',
  parentFolder: 'Parent folder',
  folder: 'Folder',
  files: 'Files',
  fileName: 'File name',
  fileType: 'File type',
  allFiles: 'All files',
  cannotOpen: 'This cannot be opened:',
  replace: 'Replace',
  alreadyThere: 'A file with this name already exists. Replace it?',
}

const german: typeof english = {
  ok: 'OK',
  cancel: 'Abbrechen',
  open: 'Öffnen',
  save: 'Speichern',
  choose: 'Auswählen',
  home: 'Persönlicher Ordner',
  parentFolder: 'Übergeordneter Ordner',
  folder: 'Ordner',
  files: 'Dateien',
  fileName: 'Dateiname',
  fileType: 'Dateityp',
  allFiles: 'Alle Dateien',
  cannotOpen: 'Das lässt sich nicht öffnen:',
  replace: 'Ersetzen',
  alreadyThere: 'Eine Datei mit diesem Namen gibt es schon. Soll sie ersetzt werden?',
}

export type ShellTexts = typeof english

/** That of the system, until the application chooses another one. */
let language = Intl.DateTimeFormat().resolvedOptions().locale

export function setShellLanguage(code: string): void {
  language = code
}

export const shellLanguage = (): string => language

export const shellTexts = (): ShellTexts => (language.startsWith('de') ? german : english)
