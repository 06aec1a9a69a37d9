// @vitest-environment jsdom
import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { expect, test } from 'vitest'
import { t } from '../i18n/language.ts'
import { joinRemotePath, parentPath, searchEntries, sortEntries, typedPath } from './entries.ts'
import { countLabel, entryTypeLabel, formatDatetime, formatSize } from './entry-texts.ts'
import { entryIconName } from './FileBrowserIcon.tsx'
import { type Selection, selectEntry } from './selection.ts'

const entry = (name: string, type: ChannelFileEntry['type'] = 'file') => ({ name, type, size: 1, path: '/' })

test('folders come first, and a search takes no notice of capitals', () => {
  const entries = ['b.txt', 'A.txt', 'a.txt', 'Ärger.MP3'].map((name) => entry(name))
  const sorted = sortEntries([...entries, entry('Zoo', 'directory')], 'de-DE')
  expect(sorted.map(({ name }) => name)).toEqual(['Zoo', 'A.txt', 'a.txt', 'Ärger.MP3', 'b.txt'])
  expect(searchEntries(sorted, ' mp3 ').map(({ name }) => name)).toEqual(['Ärger.MP3'])
})

test.each([
  [0, '—'],
  [1, '1 B'],
  [1023, '1023 B'],
  [1152, '1.13 KiB'],
  [10239, '10.00 KiB'],
  [10240, '10.0 KiB'],
  [1048575, '1024.0 KiB'],
  [1024 ** 5, '1024.0 TiB'],
])('%i bytes are shown as %s', (bytes, text) => {
  expect(formatSize(bytes)).toBe(text)
})

test('a time is shown as it is here', () => {
  expect(formatDatetime(new Date(2027, 2, 4, 5, 6).getTime() / 1000)).toBe('04.03.2027 05:06')
  expect(formatDatetime(undefined)).toBe('—')
})

test.each([
  { name: 'archive.tar.gz', icon: 'archive', label: 'Datei (.gz)' },
  { name: 'track.MP3', icon: 'music', label: 'Datei (.mp3)' },
  { name: '.bashrc', icon: 'file', label: 'Datei (.bashrc)' },
  { name: 'README', icon: 'file', label: 'Datei' },
  { name: 'music.mp3', type: 'directory', icon: 'folder', label: 'Ordner' },
] as const)('$name is called $label', ({ name, icon, label, ...rest }) => {
  const file = { ...entry(name), ...rest }
  expect([entryIconName(file), entryTypeLabel(file, t)]).toEqual([icon, label])
})

test('what is there is counted', () => {
  const [file, folder] = [entry('a'), entry('b', 'directory')]
  expect([[], [file], [folder], [folder, file, file]].map((entries) => countLabel(entries, 0, t))).toEqual([
    '0 Dateien',
    '1 Datei',
    '1 Ordner',
    '1 Ordner, 2 Dateien',
  ])
  expect(countLabel([file], 1, t)).toBe('1 Datei · 1 ausgewählt')
})

test('paths lead up, down and to where people type', () => {
  expect(['/a/b', '/a', '/'].map(parentPath)).toEqual(['/a', '/', '/'])
  expect([joinRemotePath('/', 'a'), joinRemotePath('/a/', 'b')]).toEqual(['/a', '/a/b'])
  expect(['musik', '//a///b', ' '].map(typedPath)).toEqual(['/musik', '/a/b', '/'])
})

const keys = { shiftKey: false, ctrlKey: false, metaKey: false }
const shift = { ...keys, shiftKey: true }
const ctrl = { ...keys, ctrlKey: true }

test.each<{ click: string; on: string; before: Selection; after: Selection }>([
  { click: 'plain', on: 'b', before: { names: ['a'], anchor: 'a' }, after: { names: ['b'], anchor: 'b' } },
  {
    click: 'shift',
    on: 'a',
    before: { names: ['c'], anchor: 'c' },
    after: { names: ['a', 'b', 'c'], anchor: 'c' },
  },
  {
    click: 'shift',
    on: 'b',
    before: { names: ['x'], anchor: 'filtered' },
    after: { names: ['b'], anchor: 'b' },
  },
  {
    click: 'ctrl',
    on: 'b',
    before: { names: ['a'], anchor: 'a' },
    after: { names: ['a', 'b'], anchor: 'b' },
  },
  {
    click: 'ctrl',
    on: 'a',
    before: { names: ['a', 'b'], anchor: 'b' },
    after: { names: ['b'], anchor: 'a' },
  },
])('a $click click on $on selects $after.names', ({ click, on, before, after }) => {
  const modifiers = { plain: keys, shift, ctrl }[click]!
  expect(selectEntry(before, on, modifiers, ['a', 'b', 'c'])).toEqual(after)
})
