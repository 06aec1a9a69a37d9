import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import x11 from 'x11'
import { findProgram } from '../system/run-program.ts'
import { connect, type XWindow } from '../system/x-server.ts'
import { hasXvfb, startXServer } from '../testing/x-display.ts'
import { linuxDialogs } from './linux-dialogs.ts'

test.runIf(hasXvfb && findProgram('zenity'))('files are chosen above the window that asks', async () => {
  const server = await startXServer()
  onTestFinished(server.close)
  vi.stubEnv('DISPLAY', server.display)
  vi.stubEnv('XDG_CURRENT_DESKTOP', '')
  const { client, root } = await connect()
  const parent = client.AllocID()
  client.CreateWindow(parent, root, 0, 0, 300, 200, 0, 0, 0, 0, {})
  const shown: XWindow[] = []
  client.on('event', (event) => event.name === 'MapNotify' && shown.push(event.wid))
  client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify })
  const parentOf = (window: XWindow) =>
    new Promise((resolve) => {
      const parentProperty = 68
      client.GetProperty(0, window, parentProperty, 0, 0, 1, (_error, { data }) =>
        resolve(data.length > 0 && data.readUInt32LE()),
      )
    })

  const question = { title: 'Keep', buttonLabel: '', folder: '/', fileName: 'a.wav', filters: [] }
  const answer = linuxDialogs(parent)!.chooseFiles({ ...question, purpose: 'saveFile', several: false })
  // It ends with its display.
  answer.catch(() => {})
  await soon(async () => expect(await Promise.all(shown.map(parentOf))).toEqual([parent]))
})
