import type { themes as german } from '../de/themes.ts'

export const themes: Record<keyof typeof german, string> = {
  'theme.decidesScheme':
    'Your UI theme “{name}” sets the color scheme. Your choice holds again when you deactivate it.',
  'theme.fileType': 'Theme',
  'theme.filesMissing': 'This folder has no theme.css or theme.json.',
  'theme.folderNotOpened': 'The folder cannot be opened. It is here: {path}',
  'theme.importTitle': 'Import UI theme',
  'theme.invalidId': 'This is no id of a theme',
  'theme.notATheme': 'This is no UI theme (it has no theme.css or theme.json).',
  'theme.notFound': 'Theme not found: {id}',
  'theme.notSaved': 'The UI theme cannot be saved ({reason}). Check whether the disk has room left.',
  'theme.tooLarge': '“{file}” is larger than {size}. This cannot be a UI theme.',
  'theme.unsupported': 'This format cannot be imported. Choose a ZIP or the theme.css of a folder.',
}
