import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { commandBrowser, endChromium } from './chromium/running.ts'
import { app, BrowserWindow, dialog, ipcMain, protocol, session } from './index.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'shell-'))
const bridge = new URL('testing/bridge.ts', import.meta.url)
const preload = fileURLToPath(bridge)
/** Chromium is there long before it. */
const slowPreload = path.join(folder, 'slow.mjs')
let first: BrowserWindow
let second: BrowserWindow

beforeAll(async () => {
  // As where the system's language is not installed.
  vi.stubEnv('LC_ALL', 'xx_XX.UTF-8')
  app.setPath('userData', folder)
  app.commandLine.appendSwitch('headless')
  app.on('window-all-closed', () => {})
  protocol.handle('test-app', () => html('<title>Page</title><input type="file">'))
  session.defaultSession.setPermissionRequestHandler((_contents, permission, callback) =>
    callback(permission === 'media'),
  )
  writeFileSync(
    slowPreload,
    `await new Promise((go) => setTimeout(go, 400)); export { default } from "${bridge}"`,
  )
  await app.whenReady()
  first = await openWindow('test-app://page/#start', slowPreload)
  second = await openWindow()
})

afterAll(async () => {
  await endChromium()
  rmSync(folder, { recursive: true, force: true })
})

const html = (text: string) => new Response(text, { headers: { 'content-type': 'text/html' } })

async function openWindow(url = 'test-app://page/#start', script = preload): Promise<BrowserWindow> {
  const webPreferences = { preload: script, additionalArguments: ['--one', '--two'] }
  const window = new BrowserWindow({ webPreferences })
  await window.loadURL(url)
  return window
}

/** What the page's own scripts get for an expression. */
async function inPage<T>(window: BrowserWindow, expression: string): Promise<T> {
  type Answer = { result: { value: T }; exceptionDetails?: { exception: { description: string } } }
  const options = { expression, awaitPromise: true, returnByValue: true, userGesture: true }
  const { result, exceptionDetails } = await window.webContents.page.command<Answer>(
    'Runtime.evaluate',
    options,
  )
  if (exceptionDetails) throw new Error(exceptionDetails.exception.description)
  return result.value
}

test('a page asks, is refused, and reaches another window', async () => {
  ipcMain.handle('greet', ({ sender }, name: string) => `${name} in ${sender.id}`)
  const refusal = Object.assign(new Error('Kein Zutritt'), { key: 'noEntry', id: 781 })
  ipcMain.handle('fail', () => Promise.reject(refusal))
  ipcMain.on('pass on', ({ sender }, text: string) => {
    const others = BrowserWindow.getAllWindows().filter((window) => window.webContents !== sender)
    for (const window of others) window.webContents.send('passed', text)
  })
  const heard = inPage(second, 'new Promise((resolve) => bridge.on("passed", resolve))')

  expect(await inPage(first, 'bridge.invoke("greet", "Ada")')).toBe(`Ada in ${first.webContents.id}`)
  const refused = 'bridge.invoke("fail").catch((error) => [String(error), error.key, error.id])'
  expect(await inPage(first, refused)).toEqual(['Error: Kein Zutritt', 'noEntry', 781])
  await inPage(first, 'bridge.send("pass on", "hello")')
  expect(await heard).toBe('hello')
  expect(await inPage(first, 'bridge.args')).toEqual(['--one', '--two'])
})

test('values keep their kinds there and back, and large bytes stay with their page', async () => {
  ipcMain.handle('echo', (_event, value) => value)
  const value =
    '{ no: undefined, nil: null, at: new Date(5), id: 2n ** 60n, bytes: new Uint8Array(3_000_000).fill(7) }'
  const shown = await inPage(
    first,
    `(async () => {
      const sent = ${value}
      const { no, nil, at, id, bytes, ...others } = await bridge.invoke('echo', sent)
      return ['no' in sent && no === undefined, nil, at.getTime(), String(id), bytes.constructor.name, bytes.length, bytes.at(-1), others, sent.bytes.length]
    })()`,
  )
  expect(shown).toEqual([true, null, 5, String(2n ** 60n), 'Uint8Array', 3_000_000, 7, {}, 3_000_000])
})

test('events and replies arrive in the order of sending', async () => {
  ipcMain.handle('count', ({ sender }) => {
    for (const number of [1, 2, 3]) sender.send('number', number)
    queueMicrotask(() => queueMicrotask(() => queueMicrotask(() => sender.send('number', 5))))
    return 4
  })
  const order = await inPage(
    first,
    `new Promise((resolve) => {
      const order = []
      const cancel = bridge.on('number', () => order.push('cancelled'))
      cancel()
      bridge.on('number', (number) => order.push(number) === 5 && resolve(order))
      bridge.invoke('count').then((number) => order.push(number))
    })`,
  )
  expect(order).toEqual([1, 2, 3, 4, 5])
})

test('a request that nobody answers cuts the page off, and harms no other request', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const slow = Promise.withResolvers<string>()
  ipcMain.handle('slow', () => slow.promise)
  const answers = inPage<string[]>(
    first,
    `Promise.all(['slow', 'echo', 'nobody'].map((name) => bridge.invoke(name, 1).catch((error) => error.message)))`,
  )
  await soon(() => expect(warn.mock.lastCall?.join(' ')).toContain('"nobody"'))
  slow.resolve('still answered')
  const lost = 'The connection with the main process has ended.'
  expect(await answers).toEqual(['still answered', 1, lost])
  warn.mockRestore()
})

test('a listener that fails harms nobody else', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  ipcMain.on('stumble', () => {
    throw new Error('Stumbled')
  })
  await inPage(first, 'bridge.send("stumble")')
  expect(await inPage(first, 'bridge.invoke("echo", 1)')).toBe(1)
  expect(error.mock.lastCall?.join(' ')).toContain('Stumbled')
  error.mockRestore()
})

test('a page keeps nothing of a listener that has ended', async () => {
  await inPage(
    first,
    `{
      const large = new Uint8Array(1000)
      globalThis.held = new WeakRef(large)
      bridge.on('picture', () => large)()
    }`,
  )
  await first.webContents.page.command('HeapProfiler.collectGarbage')
  expect(await inPage(first, 'held.deref() === undefined')).toBe(true)
})

test('a window that is hidden before it is drawn stays hidden, until somebody wants to see it', async () => {
  const window = new BrowserWindow({ show: false })
  const state = async () => {
    const { bounds } = await window.webContents.page.command<{ bounds: object }>('Browser.getWindowForTarget')
    return [window.isVisible(), Object(bounds).windowState]
  }
  window.hide()
  await window.loadURL('test-app://page/')
  await soon(async () => expect(await state()).toEqual([false, 'minimized']))
  window.show()
  await soon(async () => expect(await state()).toEqual([true, 'normal']))
  window.destroy()
})

test('a window is never taller than its screen, however tall it has to be', async () => {
  const window = new BrowserWindow({ width: 500, height: 3000, minHeight: 3000, useContentSize: true })
  await window.loadURL('test-app://page/')
  const fits = () =>
    soon(async () => {
      const [tall, available] = await inPage<number[]>(window, '[innerHeight, screen.availHeight]')
      expect(tall).toBeLessThan(available!)
      expect(tall).toBeGreaterThan(available! / 2)
    })
  await fits()
  const resized = once(window, 'resize')
  window.setSize(500, 100)
  await resized
  await fits()
  window.destroy()
})

test('closing can be refused, whoever wants it', async () => {
  const window = await openWindow()
  const refuse = vi.fn((event: { preventDefault(): void }) => event.preventDefault())
  window.on('close', refuse)
  await inPage(window, 'window.close()')
  await soon(() => expect(refuse).toHaveBeenCalledTimes(1))
  // As the close button does.
  await window.webContents.page.command('Page.close')
  await soon(() => expect(refuse).toHaveBeenCalledTimes(2))
  window.close()
  expect(refuse).toHaveBeenCalledTimes(3)
  expect(await inPage(window, 'document.title')).toBe('Page')

  window.off('close', refuse)
  const closed = new Promise((resolve) => window.once('closed', () => resolve('closed')))
  window.close()
  expect(await closed).toBe('closed')
  expect(BrowserWindow.getAllWindows()).not.toContain(window)
})

test('a dialog belongs to the window that was in use last', async () => {
  const window = await openWindow()
  window.focus()
  await soon(() => expect(window.isFocused()).toBe(true))
  // As in the moment after another dialog has closed.
  vi.spyOn(BrowserWindow.prototype, 'isFocused').mockReturnValue(false)
  const answer = dialog.showMessageBox({ message: 'Again?', buttons: ['Yes', 'No'] })
  await soon(async () => expect(await inPage(window, 'document.activeElement.tagName')).toBe('DIV'))
  vi.restoreAllMocks()
  window.destroy()
  expect(await answer).toEqual({ response: 1 })
})

test('what is typed before the page has a field for it goes into the first one', async () => {
  const wanted = Promise.withResolvers<void>()
  const answered = Promise.withResolvers<void>()
  protocol.handle('slow-app', async () => {
    wanted.resolve()
    await answered.promise
    return html('<input>')
  })
  const window = new BrowserWindow()
  const loaded = window.loadURL('slow-app://page/')
  const { page } = window.webContents
  const type = async (text: string) => {
    for (const letter of text) {
      await page.command('Input.dispatchKeyEvent', { type: 'keyDown', key: letter, text: letter })
    }
  }
  await wanted.promise
  await type('sta')
  answered.resolve()
  await loaded
  await type('rt')
  // Pages fill their fields a moment after they have given them the focus.
  const fill = `{
    const field = document.querySelector('input')
    Object.assign(field, { type: 'text', value: 'from last time' }).focus()
    setTimeout(() => field.select())
  }`
  await inPage(window, fill)
  await type('ed')
  await soon(async () =>
    expect(await inPage(window, 'document.querySelector("input").value')).toBe('started'),
  )
  await type('!')
  expect(await inPage(window, 'document.querySelector("input").value')).toBe('started!')
  window.destroy()
})

test('the application hears of every key and mouse button, whatever the page makes of them', async () => {
  const heard: string[] = []
  const { webContents } = second
  webContents.on('before-input-event', ({ type, code, shift }) => heard.push(`${type} ${code} ${shift}`))
  webContents.on('before-mouse-event', ({ type, button }) => heard.push(`${type} ${button}`))
  await inPage(
    second,
    `for (const type of ['keydown', 'mouseup'])
    addEventListener(type, (event) => event.stopImmediatePropagation(), true)`,
  )
  for (const type of ['keyDown', 'keyUp'])
    await webContents.page.command('Input.dispatchKeyEvent', { type, key: 'V', code: 'KeyV', modifiers: 8 })
  for (const type of ['mousePressed', 'mouseReleased'])
    await webContents.page.command('Input.dispatchMouseEvent', { type, x: 9, y: 9, button: 'back' })
  await soon(async () =>
    expect(heard).toEqual(['keyDown KeyV true', 'keyUp KeyV true', 'mouseDown 3', 'mouseUp 3']),
  )
})

test('a page says of each key whether it needs it, and a drag hides no release', async () => {
  const window = await openWindow()
  const { webContents } = window
  const heard: string[] = []
  webContents.on('before-input-event', ({ type, key, isAutoRepeat, isNeeded }) =>
    heard.push([type, key, isAutoRepeat && 'again', isNeeded && 'needed'].filter(Boolean).join(' ')),
  )
  await inPage(
    window,
    `addEventListener('shell-key', (event) => event.key === 'a' && event.preventDefault())`,
  )
  const press = (key: string, autoRepeat = false) =>
    webContents.page.command('Input.dispatchKeyEvent', {
      ...{ type: 'keyDown', key, autoRepeat },
      code: `Key${key.toUpperCase()}`,
    })
  webContents.on('lost-keys', () => heard.push('lost'))
  for (const key of ['a', 'b']) await press(key)
  await inPage(window, `document.body.dispatchEvent(new Event('dragend', { bubbles: true }))`)
  const before = ['keyDown a needed', 'keyDown b']
  await soon(async () => expect(heard).toEqual([...before, 'lost']))
  // It was still down, and says so itself.
  for (const _ of 'bb') await press('b', true)
  const after = ['keyDown b', 'keyDown b again']
  await soon(async () => expect(heard).toEqual([...before, 'lost', ...after, 'lost']))
  window.destroy()
})

test('the keys that copy and paste do so in every alphabet, and those of the browser do nothing', async () => {
  const window = await openWindow()
  await inPage(
    window,
    `free = []
    addEventListener('keydown', ({ key, defaultPrevented }) => defaultPrevented || free.push(key))`,
  )
  const presses = { v: 'KeyV', r: 'KeyR', м: 'KeyV', к: 'KeyR', ω: 'KeyV', ρ: 'KeyR', F3: 'F3', a: 'KeyA' }
  for (const [key, code] of Object.entries(presses))
    await window.webContents.page.command('Input.dispatchKeyEvent', {
      type: 'keyDown',
      key,
      code,
      modifiers: 2,
    })
  await soon(async () => expect(await inPage(window, 'free')).toEqual(['v', 'м', 'ω', 'a']))
  window.destroy()
})

test('a middle click pastes only into the field that it hits', async () => {
  const window = await openWindow()
  await inPage(
    window,
    `document.body.innerHTML = '<input style="position: fixed; top: 0">'
    pastes = []
    addEventListener('mouseup', (event) => pastes.push(!event.defaultPrevented))`,
  )
  for (const y of [10, 100])
    for (const type of ['mousePressed', 'mouseReleased'])
      await window.webContents.page.command('Input.dispatchMouseEvent', { type, x: 20, y, button: 'middle' })
  await soon(async () => expect(await inPage(window, 'pastes')).toEqual([true, false]))
  window.destroy()
})

test('another fragment reloads nothing, and the page hears of it even when it is the same', async () => {
  await inPage(first, 'hashes = []; addEventListener("hashchange", () => hashes.push(location.hash))')
  for (const fragment of ['chat', 'chat', 'log']) await first.loadURL(`test-app://page/#${fragment}`)
  await soon(async () => expect(await inPage(first, 'hashes')).toEqual(['#chat', '#chat', '#log']))
  expect(first.webContents.getURL()).toBe('test-app://page/#log')
})

test('an address that cannot be reached is a failure', async () => {
  const window = new BrowserWindow()
  await expect(window.loadURL('http://127.0.0.1:9/')).rejects.toThrow('cannot be reached')
  await window.loadURL('test-app://page/')
  await expect(window.loadURL('http://127.0.0.1:9/')).rejects.toThrow('cannot be reached')
  window.destroy()
})

test('a window whose page crashes before anything is there closes', async () => {
  const pageProcesses = async () => {
    type Processes = { processInfo: { type: string; id: number }[] }
    const { processInfo } = await commandBrowser<Processes>('SystemInfo.getProcessInfo', {})
    return processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
  }
  const wanted = Promise.withResolvers<void>()
  protocol.handle('silent-app', () => {
    wanted.resolve()
    return new Promise(() => {})
  })
  const others = await pageProcesses()
  // With storage of its own, it shares no process with the others.
  const window = new BrowserWindow({ webPreferences: { partition: 'persist:apart' } })
  const loaded = window.loadURL('silent-app://page/')
  await wanted.promise
  for (const id of await pageProcesses()) if (!others.includes(id)) process.kill(id, 'SIGKILL')
  await expect(loaded).rejects.toThrow('The page is gone.')
  expect(window.isDestroyed()).toBe(true)
})

test('a window whose page hangs closes, however often people ask for it', async () => {
  const window = new BrowserWindow({ webPreferences: { partition: 'persist:apart' } })
  await window.loadURL('test-app://page/')
  const closed = once(window, 'closed')
  await window.webContents.evaluate('void setTimeout(() => { for (;;); })')
  const asking = setInterval(() => window.destroy(), 200)
  await closed
  clearInterval(asking)
})

test('a page leaves and opens windows only as the application allows', async () => {
  const wanted: string[] = []
  const { webContents } = first
  webContents.once('will-navigate', (event, url) => {
    event.preventDefault()
    wanted.push(url)
  })
  webContents.setWindowOpenHandler(({ url, frameName }) => {
    wanted.push(`${frameName} ${url}`)
    return frameName === 'video' ? { action: 'allow' } : { action: 'deny' }
  })
  const created = new Promise<BrowserWindow>((resolve) => webContents.once('did-create-window', resolve))

  await inPage(first, 'location.href = "https://example.org/a"')
  await inPage(first, 'void open("https://example.org/b")')
  await inPage(first, 'void open("about:blank", "other")')
  await inPage(first, 'open("about:blank", "video").document.body.textContent = "drawn"')
  const child = await created
  expect(await inPage(child, 'document.body.textContent')).toBe('drawn')
  expect(wanted).toEqual([
    'https://example.org/a',
    ' https://example.org/b',
    'other about:blank',
    'video about:blank',
  ])
  child.destroy()
})

test('a page knows the path of a picked file at once', async () => {
  const file = path.join(folder, 'picked.txt')
  writeFileSync(file, 'text')
  const picked = inPage(
    first,
    `new Promise((resolve) => document.querySelector('input')
      .addEventListener('change', ({ target }) => resolve(bridge.getPathForFile(target.files[0]))))`,
  )
  const { page } = first.webContents
  type Found = { root: { nodeId: number }; nodeId: number }
  const { root } = await page.command<Found>('DOM.getDocument')
  const { nodeId } = await page.command<Found>('DOM.querySelector', {
    nodeId: root.nodeId,
    selector: 'input',
  })
  await page.command('DOM.setFileInputFiles', { nodeId, files: [file] })
  expect(await picked).toBe(file)
})

test('dropped files come with their paths, and folders stay out', async () => {
  const file = path.join(folder, 'größer.txt')
  writeFileSync(file, 'text')
  const window = await openWindow()
  const dropped = inPage(
    window,
    `new Promise((resolve) => {
      addEventListener('dragover', (event) => event.preventDefault())
      addEventListener('drop', ({ dataTransfer }) => resolve([...dataTransfer.files].map(bridge.getPathForFile)))
    })`,
  )
  for (const type of ['dragEnter', 'dragOver', 'drop']) {
    const event = { type, x: 50, y: 50, data: { items: [], files: [folder, file], dragOperationsMask: 1 } }
    await window.webContents.page.command('Input.dispatchDragEvent', event)
  }
  expect(await dropped).toEqual([file])
  window.destroy()
})

test('a drop that nobody takes opens nothing, and text drops into fields', async () => {
  const { port, close } = await openForeignSite('<body style="height: 99vh">')
  const window = await openWindow()
  const frame = `<iframe src="http://127.0.0.1:${port}/" style="position: fixed; top: 200px"></iframe>`
  await inPage(
    window,
    `new Promise((resolve) => {
      document.body.innerHTML = '<input style="position: fixed; top: 0">${frame}'
      document.querySelector('iframe').onload = resolve
    })`,
  )
  const drop = async (y: number, dropped: object) => {
    for (const type of ['dragEnter', 'dragOver', 'drop']) {
      const event = { type, x: 50, y, data: { items: [], ...dropped, dragOperationsMask: 1 } }
      await window.webContents.page.command('Input.dispatchDragEvent', event)
    }
  }
  const field = 10
  const page = 100
  const foreignFrame = 250
  const file = { files: [fileURLToPath(import.meta.url)] }
  for (const place of [field, page, foreignFrame]) await drop(place, file)
  await drop(page, { items: [{ mimeType: 'text/uri-list', data: 'https://example.org/' }] })
  await drop(field, { items: [{ mimeType: 'text/plain', data: 'hello' }] })

  expect(await inPage(window, 'document.querySelector("input").value')).toBe('hello')
  await expectNoForeignWindow()
  window.destroy()
  close()
})

test('pages may do what the application grants', async () => {
  const state = (name: string) =>
    inPage(first, `navigator.permissions.query({ name: "${name}" }).then((p) => p.state)`)
  expect([await state('microphone'), await state('geolocation')]).toEqual(['granted', 'denied'])
})

test('the system shows the notifications of a page, which hears of a click', async () => {
  const shown = vi.fn()
  ipcMain.removeHandler('shell.showNotification')
  ipcMain.handle('shell.showNotification', (_event, notification) => {
    shown(notification)
    return 'clicked'
  })
  const notify = `new Promise((resolve) => {
    const canvas = new OffscreenCanvas(1, 1)
    canvas.getContext('2d').fillRect(0, 0, 1, 1)
    canvas.convertToBlob().then((blob) => {
      const options = { body: 'Tea?', tag: 'ada', icon: URL.createObjectURL(blob) }
      new Notification('Ada', options).addEventListener('click', ({ type }) => resolve(type))
    })
  })`
  expect(await inPage(first, notify)).toBe('click')
  const image = { width: 1, height: 1, rgba: new Uint8Array([0, 0, 0, 255]) }
  expect(shown).toHaveBeenCalledExactlyOnceWith({ title: 'Ada', text: 'Tea?', name: 'ada', image })
})

test('foreign pages and embedded frames have no bridge and no way to the main process', async () => {
  const { port, close } = await openForeignSite('<title>Foreign</title>')
  const foreign = await openWindow(`http://127.0.0.1:${port}/`)
  // Another program there would be sent the secret.
  const otherPort = `http://page.test-app.brondal.localhost:${port}/`
  await expect(openWindow(otherPort)).rejects.toThrow('cannot be reached')

  const knock = `new Promise((resolve) => {
    const socket = new WebSocket('ws://page.test-app.brondal.localhost/')
    socket.onopen = () => socket.send(new Uint8Array(20))
    socket.onclose = () => resolve([typeof bridge, typeof heldFiles])
  })`
  expect(await inPage(foreign, knock)).toEqual(['undefined', 'undefined'])
  expect(
    await inPage(foreign, 'fetch("http://page.test-app.brondal.localhost/").catch(() => "kept out")'),
  ).toBe('kept out')

  const frame = `new Promise((resolve) => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.onload = () => resolve(frame.contentWindow.eval(${JSON.stringify(knock)}))
    frame.src = '/'
  })`
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await inPage(second, frame)).toEqual(['undefined', 'undefined'])
  warn.mockRestore()
  foreign.destroy()
  close()
})

test('an embedded frame opens no window, and leads its own away only as the application allows', async () => {
  const { port, close } = await openForeignSite(
    `<body onclick="window.open('/more'); top.location = '/taken'" style="height: 99vh">`,
  )
  const window = await openWindow()
  const wanted = vi.fn()
  window.on('close', () => wanted('close'))
  window.webContents.on('will-navigate', (event, url) => {
    event.preventDefault()
    wanted(url)
  })
  await inPage(window, `document.body.innerHTML = '<iframe src="http://127.0.0.1:${port}/"></iframe>'`)
  // The frame may not be there yet.
  await soon(async () => {
    for (const type of ['mousePressed', 'mouseReleased']) {
      const click = { type, x: 50, y: 50, button: 'left', clickCount: 1 }
      await window.webContents.page.command('Input.dispatchMouseEvent', click)
    }
    expect(wanted.mock.lastCall).toEqual([`http://127.0.0.1:${port}/taken`])
  })
  await soon(expectNoForeignWindow)
  window.destroy()
  close()
})

test('the work of each kind of process is known since it was last asked for', async () => {
  const pageWork = async () => {
    const metrics = await app.getAppMetrics()
    return metrics.reduce((sum, { type, cpuPercent }) => sum + (type === 'page' ? cpuPercent : 0), 0)
  }
  await pageWork()
  // So much that it shows even if the computer stands still meanwhile.
  await inPage(first, 'for (let turn = 0; turn < 2e9; turn++);')
  expect(await pageWork()).toBeGreaterThan(10)
})

async function openForeignSite(page: string) {
  const server = createServer((_request, response) => response.end(page))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return { port: (server.address() as AddressInfo).port, close: () => server.close() }
}

async function expectNoForeignWindow() {
  const { targetInfos } = await commandBrowser<{ targetInfos: object[] }>('Target.getTargets', {})
  expect(targetInfos).toHaveLength(BrowserWindow.getAllWindows().length)
}
