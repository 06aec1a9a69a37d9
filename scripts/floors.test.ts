import { globSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

const ROOT = join(import.meta.dirname, '..')
const PAGES = 'apps/web-ui/src'

/** What all pages need. It knows no subject. */
const GROUND = `
  bridge controls dialogs flags i18n icons menus page settings storage store table tabs text-input theme
`
  .trim()
  .split(/\s+/)
/** What puts the subjects together, with the files that lie beside the folders. */
const FRAME = ['main-window', 'menu-bar', 'settings-window', 'extensions']

type Import = { file: string; imported: string }

test('the pages stand on three floors: the ground, the subjects, and the frame around them', () => {
  const imports = importsIn(PAGES)
    .filter(({ imported }) => imported.startsWith(PAGES))
    .map(({ file, imported }) => ({
      file: file.slice(PAGES.length + 1),
      imported: imported.slice(PAGES.length + 1),
    }))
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

function floorOf(file: string): number {
  const folder = folderOf(file)
  if (GROUND.includes(folder)) return 0
  return folder === file || FRAME.includes(folder) ? 2 : 1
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
