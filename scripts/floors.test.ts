import { globSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

const ROOT = join(import.meta.dirname, '..')

/** The floors of a program, from the ground up. Folders that stand on none of them are its subjects. */
type House = { root: string; below: string[][]; frame: string[] }

/** The pages: what all need knows no subject, and the frame puts the subjects together. */
const PAGES: House = {
  root: 'apps/web-ui/src',
  below: [
    names(
      'bridge controls dialogs flags i18n icons keyboard menus page settings storage store table tabs text-input theme',
    ),
  ],
  frame: names('main-window menu-bar settings-window extensions'),
}

/** The main process: the ground knows no server, and the line to a server knows no subject. */
const MAIN_PROCESS: House = {
  root: 'apps/desktop/src',
  below: [
    names('application bridge community files i18n logging settings windows'),
    names('protocol session'),
  ],
  frame: names('requests services startup'),
}

/** What people can do on a server. */
const SERVER: House = { root: 'apps/desktop/src/server', below: [], frame: [] }

/** The connection to one server: what it knows, what follows from the news, and the way to and from the server. */
const SESSION: House = {
  root: 'apps/desktop/src/session',
  below: [
    names('model clients session.ts core.ts followers.ts kept.ts state.ts time-limit.ts'),
    names('news event-log lamps sounds tree'),
    names('joining staying leaving'),
  ],
  frame: [],
}

/** The desktop shell: what draws the windows, what the system does for them, and they themselves with their pages. */
const SHELL: House = {
  root: 'packages/shell/src',
  below: [
    names(
      'addresses.ts application-events.ts command-line.ts in-unicode.ts native-theme.ts page-messages.ts',
    ),
    names('protocol.ts texts.ts transport page-script.ts start-page.ts window-place.ts'),
    names('chromium'),
    names('system'),
    names('session.ts web-contents.ts ipc.ts browser-window.ts draw-in-page.ts'),
  ],
  frame: [],
}

const HOUSES = [PAGES, MAIN_PROCESS, SERVER, SESSION, SHELL]

type Import = { file: string; imported: string }

test.each(HOUSES)('in $root, nothing imports what stands above it', (house) => {
  const imports = importsIn(house.root)
    .filter(({ imported }) => imported.startsWith(house.root))
    .map(({ file, imported }) => ({
      file: file.slice(house.root.length + 1),
      imported: imported.slice(house.root.length + 1),
    }))
  const floorOf = (file: string) => floorIn(house, file)
  const upward = imports.filter(({ file, imported }) => floorOf(file) < floorOf(imported))
  expect(upward.map(inWords), 'These import what stands above them').toEqual([])

  const level = imports.filter(({ file, imported }) => floorOf(file) === floorOf(imported))
  expect(circlesOf(level).map(inWords), 'These tie folders of one floor into a circle').toEqual([])
})

test('what people install brings no server along', () => {
  const imports = ['apps/desktop', 'apps/web-ui', 'natives'].flatMap(importsIn)
  const ofServers = imports.filter(({ imported }) =>
    /^(?:@brondal|packages)\/(?:\w+-server|video-site)\//.test(imported),
  )
  expect(ofServers.map(inWords)).toEqual([])
})

function names(folders: string): string[] {
  return folders.split(' ')
}

/** What the files of a folder import, without those that only test or measure. */
function importsIn(folder: string): Import[] {
  return globSync(`${folder}/**/*.{ts,tsx}`, { cwd: ROOT, exclude: ['**/node_modules', '**/dist'] })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => !/\.test\.|\/testing[./]|\/bench\//.test(file))
    .flatMap((file) =>
      [...readFileSync(join(ROOT, file), 'utf8').matchAll(/\b(?:from|import)\b[\s(]*'([^']+)'/g)].map(
        ([, name = '']) => ({
          file,
          imported: name.startsWith('.') ? join(dirname(file), name).replaceAll('\\', '/') : name,
        }),
      ),
    )
}

const folderOf = (file: string) => file.split('/', 1)[0]!

/** The files that lie beside the folders belong to the frame, unless a floor names them. */
function floorIn({ below, frame }: House, file: string): number {
  const folder = folderOf(file)
  const floor = below.findIndex((folders) => folders.includes(folder))
  if (floor >= 0) return floor
  return folder === file || frame.includes(folder) ? below.length + 1 : below.length
}

/** Whoever imports nothing further, or is imported by nobody, is in no circle. Without them the next ones are free. */
function circlesOf(imports: Import[]): Import[] {
  const others = imports.filter(({ file, imported }) => folderOf(file) !== folderOf(imported))
  const importing = new Set(others.map(({ file }) => folderOf(file)))
  const imported = new Set(others.map((other) => folderOf(other.imported)))
  const tied = others.filter(
    (other) => importing.has(folderOf(other.imported)) && imported.has(folderOf(other.file)),
  )
  return tied.length === others.length ? tied : circlesOf(tied)
}

const inWords = ({ file, imported }: Import) => `${file} imports ${imported}`
