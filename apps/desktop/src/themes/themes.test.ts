/*
 * Runs the theme service against real files in a temporary folder, from making a theme to deleting
 * it. Each test calls open, which points the application's paths at a new folder, and then checks
 * three things: what the service answers, what lies in the themes folder, and which theme is
 * active. Refusals are compared by their message key, and must leave both the folder and the
 * choice as they were.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { app } from '@brondal/shell/index.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { ZipFile } from 'yazl'
import { createThemeService } from './service.ts'

/**
 * Four levels up from this folder is the root of the repository, where the real resources lie.
 */
const RESOURCES = join(import.meta.dirname, '../../../../resources')

async function open() {
  const folder = await mkdtemp(join(tmpdir(), 'themes-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  // The themes folder is derived from this path, so it becomes "themes" in the temporary folder.
  vi.spyOn(app, 'getPath').mockReturnValue(folder)
  vi.spyOn(app, 'getResourcesPath').mockReturnValue(RESOURCES)
  const write = async (path: string, content: string | Buffer) => {
    await mkdir(dirname(join(folder, path)), { recursive: true })
    await writeFile(join(folder, path), content)
    return join(folder, path)
  }
  // Calling start again makes a second service on the same settings, as a restart of the
  // application would.
  const start = () => createThemeService(join(folder, 'settings'))
  return { folder, write, start, service: start() }
}

const zip = (files: object) => {
  const archive = new ZipFile()
  for (const [path, text] of Object.entries(files)) archive.addBuffer(Buffer.from(text), path)
  archive.end()
  return buffer(archive.outputStream)
}

test('people make a theme from the template, edit it, lose its folder and delete it', async () => {
  const { folder, write, start, service } = await open()
  await service.createFromTemplate('Grün & Blau')
  const { id } = await service.createFromTemplate('Grün & Blau')
  // The letter ü and the run " & " each became one dash. The first theme has taken
  // "theme-gr-n-blau", so the second gets "-1" in its id and "(1)" in its name.
  expect(id).toBe('theme-gr-n-blau-1')
  const description = JSON.parse(await readFile(join(folder, 'themes', id, 'theme.json'), 'utf8'))
  expect(description).toEqual({
    id,
    name: 'Grün & Blau (1)',
    author: '',
    version: '1.0',
    colorScheme: 'dark',
    format: 'css-vars',
    description: expect.any(String),
  })

  // The mark at the beginning must be gone from the css that is read back. Asking a new service
  // also shows that the choice was written down, not just held in memory.
  await write(`themes/${id}/theme.css`, '\uFEFFbody { color: red }')
  expect(await start().getActivePayload()).toEqual({
    id,
    name: 'Grün & Blau (1)',
    css: 'body { color: red }',
    colorScheme: 'dark',
    persisted: true,
  })

  const builtIn = { id: '', css: '', persisted: true }
  await rm(join(folder, 'themes', id), { recursive: true })
  // With its folder gone, the chosen theme gives way to the built-in look, but the choice itself
  // is not forgotten: the next step brings the same id back.
  expect(await service.getActivePayload()).toEqual(builtIn)
  // A description that cannot be parsed still makes the folder a theme. It gives no name, so the
  // id stands in, and without a stylesheet the css is empty.
  await write(`themes/${id}/pack.json`, 'no JSON')
  expect(await service.getActivePayload()).toMatchObject({ id, name: id, css: '' })
  await service.deleteTheme(id)
  expect(await service.getActivePayload()).toEqual(builtIn)
  // The first theme, which had the same label, is untouched by the deletion.
  expect((await service.listInstalled()).map((theme) => theme.id)).toEqual(['theme-gr-n-blau'])
})

// The name Dusk comes from a different place in these cases: the folder around the file, the
// archive's own file name, the innermost folder within the archive, or the description, whose
// spaces are trimmed.
test.each([
  {
    source: 'its stylesheet',
    files: { 'Dusk/style.css': 'a{}', 'Dusk/more/b.txt': '' },
    path: 'Dusk/style.css',
  },
  { source: 'its folder', files: { 'Dusk/theme.json': '{"version": 2}' }, path: 'Dusk' },
  { source: 'an archive', archive: { 'theme.css': 'a{}' }, path: 'Dusk.zip' },
  {
    source: 'an archive with folders',
    archive: { 'x/y/Dusk/theme.css': 'a{}', '__MACOSX/x/._y': '' },
    path: 'old.zip',
  },
  { source: 'an archive with a name', archive: { 'a/theme.json': '{"name": " Dusk "}' }, path: 'old.zip' },
])('a theme comes from $source, and people see it at once', async ({ files, archive, path }) => {
  const { folder, write, service } = await open()
  for (const [name, text] of Object.entries(files ?? {})) await write(name, text)
  if (archive) await write(path, await zip(archive))
  const theme = await service.importPath(join(folder, path))
  // The version 2 in one description is a number, not text, so it is dropped and "1.0" appears
  // there as well.
  expect(theme).toEqual({ id: 'theme-dusk', name: 'Dusk', author: '', version: '1.0', colorScheme: 'dark' })
  expect(await service.getActivePayload()).toMatchObject({ id: 'theme-dusk' })
  // Nothing else may remain in the folder, such as a half-built copy.
  expect(await readdir(join(folder, 'themes'))).toEqual(['theme-dusk'])

  // What is there already is only found.
  await service.setActive('default')
  // This path lies within the themes folder, so the theme is found rather than imported, and the
  // choice made just before stays.
  expect(await service.importPath(join(folder, 'themes/theme-dusk/theme.json'))).toEqual(theme)
  expect(await service.getActivePayload()).toMatchObject({ id: '' })
})

// The stylesheet in "big" is 2 ** 20 + 1 bytes long, one more than the limit. The last case puts
// theme.css right beside the themes folder, so the folder to be copied would contain its own
// target.
test.each([
  { what: 'nothing', path: 'gone.css', refusal: 'soundpack.pathMissing' },
  { what: 'a picture', path: 'theme.png', text: '', refusal: 'theme.unsupported' },
  { what: 'a stylesheet of something else', path: 'web/site.css', text: '', refusal: 'theme.notATheme' },
  { what: 'a web page', path: 'theme.zip', text: '<html>', refusal: 'archive.isPage' },
  {
    what: 'an endless stylesheet',
    path: 'big/theme.css',
    text: ' '.repeat(2 ** 20 + 1),
    refusal: 'theme.tooLarge',
  },
  { what: 'a folder that holds the themes', path: 'theme.css', text: '', refusal: 'folder.holdsTarget' },
])('$what is refused in words, and changes nothing', async ({ path, text, refusal }) => {
  const { folder, write, service } = await open()
  await write('themes/old/theme.css', '')
  await service.setActive('old')
  // The case without text writes no file, which makes its path a missing one.
  if (text !== undefined) await write(path, text)
  await expect(service.importPath(join(folder, path))).rejects.toMatchObject({ key: refusal })
  expect(await readdir(join(folder, 'themes'))).toEqual(['old'])
  expect(await service.getActivePayload()).toMatchObject({ id: 'old' })
})

test.each(['', '..', '../settings', '_user_template', 'gone'])('no page deletes "%s"', async (id) => {
  const { write, service } = await open()
  // Both folders exist and hold a stylesheet, so "_user_template" and "../settings" must be
  // refused for the id itself, not because nothing was found there.
  await write('themes/_user_template/theme.css', '')
  await write('settings/theme.css', '')
  await expect(service.deleteTheme(id)).rejects.toMatchObject({ key: 'theme.notFound' })
})
