// @vitest-environment jsdom

import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ConfirmDialogHost } from '../dialogs/ConfirmDialogHost.tsx'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { pendingTextInput, settleTextInput } from '../text-input/request.ts'
import { ChannelFilesWindow } from './ChannelFilesWindow.tsx'

beforeEach(() => {
  localStorage.clear()
  resetStore({ activeConnectionId: 'home' })
  window.location.hash = '#channel-files?channelId=ch-5&channelName=Lobby&connectionId=home'
})

/** The window of a channel with these files. `answer` goes before what it answers by itself. */
async function open(names: string[], answer: (name: string, payload: never) => unknown = () => undefined) {
  let files = names
  const asked: [name: string, payload: unknown][] = []
  const bridge = connectBridge((name, payload) => {
    const { path = '/', ...request } = Object(payload)
    asked.push([name.replace('connection.', ''), payload])
    const given = answer(name, payload as never)
    if (given !== undefined) return given
    if (name === 'connection.deleteChannelFile') files = files.filter((file) => file !== request.name)
    if (name === 'connection.listChannelFiles')
      return files.map((name): ChannelFileEntry => ({ name, size: 1, type: 'file', path }))
  })
  const page = await draw(
    <>
      <ChannelFilesWindow />
      <ConfirmDialogHost />
    </>,
  )
  const tile = (name: string) => page.querySelector(`[title="${name}"]`)!
  return {
    ...bridge,
    page,
    names: () => [...page.querySelectorAll('[data-tile]')].map(({ textContent }) => textContent),
    message: () => page.querySelector('.message')?.textContent,
    asked: (wanted: string) => asked.filter(([name]) => name === wanted).map(([, payload]) => payload),
    click: (name: string, change = {}) =>
      fire(tile(name), new MouseEvent('click', { bubbles: true, ...change })),
    doubleClick: (name: string) => fire(tile(name), new MouseEvent('dblclick', { bubbles: true })),
    press: (key: string, target: EventTarget = page) =>
      fire(target, new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    drop: (files: File[]) =>
      fire(
        page.querySelector('section')!,
        Object.assign(new Event('drop', { bubbles: true, cancelable: true }), { dataTransfer: { files } }),
      ),
  }
}

test('the last folder that people go to is shown, whichever list comes first', async () => {
  const slow = Promise.withResolvers<ChannelFileEntry[]>()
  const { page, names } = await open(['a'], (name, { path }) =>
    name === 'connection.listChannelFiles' && path === '/slow' ? slow.promise : undefined,
  )
  const field = page.querySelector<HTMLInputElement>('.path')!
  for (const path of ['/slow', '/next']) {
    await type(field, path)
    await fire(field, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  }
  await act(async () => slow.resolve([{ name: 'late', size: 1, type: 'file', path: '/slow' }]))
  expect([field.value, names()]).toEqual(['/next', ['a']])
})

test('whoever has typed a wrong folder comes back by typing the right one', async () => {
  const { page, names } = await open(['a'], (_, { path }) => {
    if (path === '/wrong') throw new Error('Nicht gefunden')
  })
  const field = page.querySelector<HTMLInputElement>('.path')!
  for (const [path, shown] of [
    ['/wrong', []],
    ['/', ['a']],
  ] as const) {
    await type(field, path)
    await fire(field, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    expect(names(), path).toEqual(shown)
  }
})

test('files that a lost server could not tell come when it is back', async () => {
  let isConnected = false
  const { emit, names, message } = await open(['a'], () => {
    if (!isConnected) throw new Error('Nicht verbunden')
  })
  expect([names(), message()]).toEqual([[], 'Nicht verbunden'])
  isConnected = true
  await act(async () => emit('connection.stateChanged', { connectionId: 'home', state: 'connected' }))
  expect([names(), message()]).toEqual([['a'], undefined])
})

test('what went wrong with a lost line can still be read when that is back', async () => {
  let isConnected = true
  const { drop, emit, message } = await open([], (name) => {
    if (name === 'connection.uploadChannelFile') isConnected = false
    if (!isConnected) throw new Error('Nicht verbunden')
  })
  window.brondal!.getPathForFile = () => '/home/ada/a'
  await drop([new File(['a'], 'a')])
  const failure = 'Upload fehlgeschlagen (a): Nicht verbunden'
  await soon(() => expect(message()).toBe(`${failure}\nNicht verbunden`))
  isConnected = true
  await act(async () => emit('connection.stateChanged', { connectionId: 'home', state: 'connected' }))
  expect(message()).toBe(failure)
})

test('a channel with a password asks for it, and every change then names it', async () => {
  const { names, click, press, asked, page } = await open(['a'], (_, { password }) => {
    if (password !== 'secret') throw Object.assign(new Error('Falsch'), { key: 'channels.passwordWrong' })
  })
  const answer = (password: string | null) =>
    act(async () => settleTextInput(pendingTextInput()!.id, password))
  await answer(null)
  // Whoever only passes by the path is not asked again.
  await fire(page.querySelector('.path')!, new FocusEvent('focusout', { bubbles: true }))
  expect(pendingTextInput()).toBeNull()
  await click('Aktualisieren')
  await answer('guessed')
  expect(pendingTextInput()!.asked.message).toContain('falsch')
  await answer('secret')
  expect(names()).toEqual(['a'])
  await click('a')
  await press('Delete')
  await fire(page.querySelector('dialog [type=submit]')!, new MouseEvent('click', { bubbles: true }))
  await soon(() => expect(asked('deleteChannelFile')).toMatchObject([{ name: 'a', password: 'secret' }]))
})

test('of several deletions some fail, each for itself, and the others are done', async () => {
  const { page, click, press, names } = await open(['a', 'b', 'c', 'd'], (name, file) => {
    if (name === 'connection.deleteChannelFile' && 'bc'.includes(Object(file).name))
      throw new Error('Gesperrt')
  })
  await click('a')
  await click('c', { shiftKey: true })
  await press('Delete')
  expect(page.querySelector('dialog')!.textContent).toContain('3 Einträge löschen?')
  await act(async () =>
    page.querySelector('dialog form')!.dispatchEvent(new Event('submit', { bubbles: true })),
  )
  await soon(() => expect(names()).toEqual(['b', 'c', 'd']))
  expect([...page.querySelectorAll('.message')].map(({ textContent }) => textContent)).toEqual([
    'Löschen fehlgeschlagen (b): Gesperrt\nLöschen fehlgeschlagen (c): Gesperrt',
    '1 Eintrag gelöscht',
  ])
})

test('a new name keeps its ending at first, and what is refused can be mended', async () => {
  let isRefused = true
  const { page, click, press, asked, message } = await open(['song.mp3'], (name) => {
    if (name === 'connection.renameChannelFile' && isRefused) throw new Error('Gibt es schon')
  })
  await click('song.mp3')
  await press('F2')
  const field = page.querySelector<HTMLInputElement>('.name-field')!
  expect(field.value.slice(field.selectionStart!, field.selectionEnd!)).toBe('song')
  await type(field, 'a/b.mp3')
  await press('Enter', field)
  expect([field.value, message()]).toEqual(['ab.mp3', 'Gibt es schon'])
  isRefused = false
  await press('Enter', field)
  const rename = { channelId: 'ch-5', path: '/', name: 'song.mp3', newName: 'ab.mp3' }
  expect(asked('renameChannelFile')).toEqual([rename, rename])
  expect(page.querySelector('.name-field')).toBeNull()
})

test('files are saved where people say, under names that lead nowhere else', async () => {
  const { click, doubleClick, asked, message, page } = await open(['../../x', 'y'], (name) => {
    if (name === 'app.getFolder') return '/home/ada/Downloads'
    if (name === 'app.showSaveDialog') return '/home/ada/Musik/x'
  })
  await doubleClick('../../x')
  expect(message()).toBe('Download: ../../x')
  await click('y')
  await fire(page.querySelector('[data-icon="download"]')!, new MouseEvent('click', { bubbles: true }))
  expect(asked('app.showSaveDialog')).toMatchObject([
    { defaultPath: '/home/ada/Downloads/....x' },
    { defaultPath: '/home/ada/Musik/y' },
  ])
  expect(asked('downloadChannelFile')).toMatchObject([{ name: '../../x' }, { name: 'y' }])
})

test('dropped files go up, also those that lie nowhere yet', async () => {
  const { drop, asked, message, page, emit } = await open([], (name) => {
    if (name === 'app.getFolder') return '/tmp/'
  })
  window.brondal!.getPathForFile = ({ name }) => (name === 'a.txt' ? '/home/ada/a.txt' : '')
  vi.spyOn(Date, 'now').mockReturnValue(17)
  await drop([new File(['a'], 'a.txt'), new File([], 'empty'), new File(['b'], 'b:c?.png')])
  await soon(() => expect(message()).toBe('2 Dateien hochgeladen'))
  const copy = '/tmp/brd2-upload-17-b_c_.png'
  expect(asked('app.writeFile')).toMatchObject([{ path: copy, data: { length: 1 } }])
  expect(asked('uploadChannelFile')).toEqual(
    ['/home/ada/a.txt', copy].map((sourcePath) => ({
      ...{ channelId: 'ch-5', path: '/' },
      ...{ sourcePath, overwrite: false },
    })),
  )

  const progress = { id: 1, direction: 'upload', name: 'a.txt', path: '/a.txt', status: 'running' } as const
  const bytes = { bytesTransferred: 512, totalBytes: 1024, percent: 50 }
  for (const connectionId of ['home', 'other'])
    await act(async () =>
      emit('connection.fileTransferProgressed', { ...progress, ...bytes, name: connectionId, connectionId }),
    )
  expect(page.querySelector('.transfer-bar')!.textContent).toBe('Upload: home50% · 512 B / 1.00 KiB')
})

test('people are asked once before an upload replaces files', async () => {
  const { drop, page, asked, names } = await open(['a', 'b', 'c'])
  const files = ['a', 'b', 'new'].map((name) => new File(['.'], name))
  const answer = (button: string) =>
    fire(page.querySelector(`dialog ${button}`)!, new MouseEvent('click', { bubbles: true }))
  await drop(files)
  expect(page.querySelector('dialog')!.textContent).toContain(
    '2 dieser Dateien gibt es hier schon. Ersetzen?',
  )
  await answer('footer [type=button]')
  expect([asked('uploadChannelFile'), names()]).toEqual([[], ['a', 'b', 'c']])

  await drop(files)
  await answer('[type=submit]')
  await soon(() => expect(asked('uploadChannelFile')).toHaveLength(3))
  expect(asked('uploadChannelFile').map((file) => Object(file).overwrite)).toEqual([true, true, false])
})

test('people pick songs for a music bot, and nothing else', async () => {
  window.location.hash += '&pickAudioForBotId=u-7'
  const { page, names, click, press, message, asked } = await open(
    ['a.mp3', 'b.txt', 'c.OGG', 'd.mp3'],
    (name, song) => {
      if (name === 'musicBots.addFileSong' && Object(song).name === 'a.mp3') throw new Error('Kaputt')
    },
  )
  expect(names()).toEqual(['a.mp3', 'c.OGG', 'd.mp3'])
  await click('a.mp3')
  await click('c.OGG', { shiftKey: true })
  await press('Delete')
  await press('Enter', page.querySelector('[role="listbox"]')!)
  const song = { botId: 'u-7', channelId: 'ch-5', path: '/' }
  expect(asked('musicBots.addFileSong')).toEqual([
    { ...song, name: 'a.mp3' },
    { ...song, name: 'c.OGG' },
  ])
  expect(message()).toBe('Hinzufügen fehlgeschlagen (a.mp3): Kaputt')
  expect(page.querySelector('dialog')).toBeNull()
})

test('Enter adds the songs that are selected, and none that people have taken out again', async () => {
  window.location.hash += '&pickAudioForBotId=u-7'
  const { page, click, press, asked } = await open(['a.mp3', 'b.mp3'])
  const list = page.querySelector('[role="listbox"]')!
  const added = () => asked('musicBots.addFileSong').map((song) => Object(song).name)
  await fire(list, new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true }))
  await press('Enter', list)
  expect(added()).toEqual(['a.mp3', 'b.mp3'])

  await click('a.mp3')
  await click('b.mp3', { ctrlKey: true })
  await click('b.mp3', { ctrlKey: true })
  await press('Enter', list)
  expect(added()).toEqual(['a.mp3', 'b.mp3', 'a.mp3'])
})
