/** Of something that others have made and that comes with the application, as the build of the pages has found it. */
export type License = { name: string; version: string; license: string; text: string }

/** It draws the pages, and is installed by itself. */
export const CHROMIUM = {
  copyright: 'Chromium: Copyright © The Chromium Authors',
  website: 'https://www.chromium.org',
  license: 'BSD-3-Clause',
}

/** Pages that come from a development server have none. */
export const readLicenses = (): Promise<License[]> =>
  fetch('/licenses.json')
    .then((answer) => answer.json())
    .catch(() => [])
