import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import x11 from 'x11'
import { hasXvfb, startXServer } from '../testing/x-display.ts'
import { connect } from './x-server.ts'

const app = fileURLToPath(new URL('../testing/dressed-windows.ts', import.meta.url))
const folder = mkdtempSync(path.join(tmpdir(), 'x11-'))
let server: Awaited<ReturnType<typeof startXServer>> | undefined
let application: ChildProcess

beforeAll(async () => {
  if (!hasXvfb) return
  server = await startXServer()
  vi.stubEnv('DISPLAY', server.display)
})
afterAll(async () => {
  if (application?.kill()) await once(application, 'exit')
  server?.close()
  // Chromium may still be writing.
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
})

test.runIf(hasXvfb)(
  'new windows show their title and colour, and ask for the keyboard only when people have asked for them',
  async () => {
    const seen = await watchWindows()
    const env = { ...process.env, USER_DATA: folder, TMPDIR: folder }
    application = spawn(process.execPath, [app], { env, stdio: 'inherit' })
    const looks = () =>
      [...seen.values()].map(({ moments, ...rest }) => ({
        shown: moments.length === MOMENTS && mostly(moments),
        ...rest,
      }))
    const parent = () => [...seen.keys()][0]
    await soon(() =>
      expect(looks()).toEqual([
        { shown: ['Parent 102030'], above: 0, hasFrame: true, takesKeyboard: true },
        { shown: ['Dialog 405060'], above: parent(), hasFrame: true, takesKeyboard: true },
        { shown: ['News 708090'], above: 0, hasFrame: false, takesKeyboard: false },
        { shown: ['Offer 90a0b0'], above: 0, hasFrame: true, takesKeyboard: false },
        { shown: ['Drawn a0b0c0'], above: 0, hasFrame: true, takesKeyboard: true },
      ]),
    )
  },
)

/** How often we look at a window, from the first moment on. */
const MOMENTS = 100

/** What was seen more than for a blink. */
function mostly(moments: string[]): string[] {
  const looks = Map.groupBy(moments, (look) => look)
  return [...looks.keys()].filter((look) => looks.get(look)!.length > MOMENTS / 10)
}

type Seen = { moments: string[]; above: number; hasFrame: boolean; takesKeyboard: boolean }

async function watchWindows(): Promise<Map<number, Seen>> {
  const seen = new Map<number, Seen>()
  const { client, root } = await connect()
  client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify })
  client.InternAtom(false, '_NET_WM_NAME', (_error, title) => {
    client.InternAtom(false, '_NET_WM_USER_TIME', (_error, userTime) => {
      client.on('event', (event) => {
        if (event.name === 'MapNotify') welcome(event.wid, !event.overrideRedirect, title, userTime)
      })
    })
  })
  return seen

  /** What decides whether the window gets the keyboard: without a window manager, it never does. */
  function welcome(window: number, hasFrame: boolean, title: number, userTime: number) {
    client.GetProperty(0, window, userTime, 0, 0, 1, (_error, { data }) => {
      const takesKeyboard = hasFrame && (data.length === 0 || data.readUInt32LE() > 0)
      seen.set(window, { moments: [], above: 0, hasFrame, takesKeyboard })
      look(window, title)
    })
  }

  function look(window: number, title: number) {
    const known = seen.get(window)!
    const parentProperty = 68
    client.GetProperty(0, window, title, 0, 0, 100, (_error, name) => {
      client.GetProperty(0, window, parentProperty, 0, 0, 1, (_error, parent) => {
        client.GetImage(2, window, 5, 5, 1, 1, 0xffffff, (gone, image) => {
          // One that came too early comes anew, and somebody looks at it already.
          if (gone || known.moments.length >= MOMENTS) return true
          const color = image.data.readUInt32LE().toString(16).padStart(6, '0')
          known.moments.push(`${name.data} ${color}`)
          known.above = parent.data.length > 0 ? parent.data.readUInt32LE() : 0
          if (known.moments.length < MOMENTS) setTimeout(look, 5, window, title)
        })
      })
    })
  }
}
