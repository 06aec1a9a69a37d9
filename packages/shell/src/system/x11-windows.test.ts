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
    await soon(() => expect(seen.size).toBe(4))
    const looks = () => [...seen.values()].map(({ moments }) => moments.length)
    await soon(() => expect(looks()).toEqual([MOMENTS, MOMENTS, MOMENTS, MOMENTS]))
    const [parent] = seen.keys()
    expect([...seen.values()].map(({ moments, ...rest }) => ({ shown: mostly(moments), ...rest }))).toEqual([
      { shown: ['Parent 102030'], above: 0, takesKeyboard: true },
      { shown: ['Dialog 405060'], above: parent, takesKeyboard: true },
      { shown: ['News 708090'], above: 0, takesKeyboard: false },
      { shown: ['Drawn a0b0c0'], above: 0, takesKeyboard: true },
    ])
  },
)

/** How often we look at a window, from the first moment on. */
const MOMENTS = 100

/** What was seen more than for a blink. */
function mostly(moments: string[]): string[] {
  const looks = Map.groupBy(moments, (look) => look)
  return [...looks.keys()].filter((look) => looks.get(look)!.length > MOMENTS / 10)
}

type Seen = { moments: string[]; above: number; takesKeyboard: boolean }

async function watchWindows(): Promise<Map<number, Seen>> {
  const seen = new Map<number, Seen>()
  const { client, root } = await connect()
  client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify })
  client.InternAtom(false, '_NET_WM_NAME', (_error, title) => {
    client.on('event', (event) => {
      if (event.name === 'MapNotify') welcome(event.wid, event.overrideRedirect, title)
    })
  })
  return seen

  /** What decides whether the window gets the keyboard: without a window manager, it never does. */
  function welcome(window: number, isLeftToItself: boolean, title: number) {
    const hintsProperty = 35
    client.GetProperty(0, window, hintsProperty, 0, 0, 9, (_error, { data }) => {
      const takesKeyboard = !isLeftToItself && (data.length === 0 || data.readUInt32LE(4) === 1)
      seen.set(window, { moments: [], above: 0, takesKeyboard })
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
