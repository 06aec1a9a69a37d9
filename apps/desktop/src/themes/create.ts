import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { app } from '@brondal/shell/index.ts'
import { copyFolder } from '../catalogue/contract.ts'
import { installTheme } from './install.ts'
import { isThemeFolder, USER_TEMPLATE } from './theme-files.ts'

/** A theme that looks like the program itself, for people to change. */
export const createFromTemplate = (name: string): Promise<ThemeListEntry> =>
  installTheme(async (workplace) => {
    const folder = join(workplace, 'theme')
    const template = join(app.getResourcesPath(), 'themes', USER_TEMPLATE)
    if (await isThemeFolder(template)) await copyFolder(template, folder)
    else await writeBeginning(folder)
    const meta = { name, author: '', version: '1.0', colorScheme: 'dark', template: undefined }
    return { folder, meta }
  })

/** For an installation that has lost its template. */
async function writeBeginning(folder: string): Promise<void> {
  await mkdir(folder)
  for (const [file, lines] of Object.entries(BEGINNING)) await writeFile(join(folder, file), lines.join('\n'))
}

const BEGINNING = {
  'theme.css': [
    '/* Brondal 2 — UI theme */',
    ':root {',
    '  --accent: #3d8f8f;',
    '  --accent-soft: #2f6f6f;',
    '}',
    '',
  ],
  'README.txt': [
    'Brondal 2 — UI-Theme',
    '',
    'Bearbeite theme.css (CSS-Variablen). Danach unter Erweiterungen → Themen aktivieren.',
    'Edit theme.css (CSS variables), then activate under Extensions → Themes.',
    '',
  ],
}
