import x11, { type XClient, type XineramaExtension } from 'x11'
import type { Bounds } from '../window-place.ts'

/** A window by the number that it has on the X server. */
export type XWindow = number
/** What the window manager may do with a window. */
export type XWindowState = 'above' | 'demands_attention' | 'skip_taskbar'

export type XServer = Awaited<ReturnType<typeof connectToXServer>>

/** Does with the windows of another program what that cannot do itself. */
export async function connectToXServer() {
  const connection = await connect()
  const { client, root, ask } = connection
  const atoms = await knowAtoms(connection)
  const curtains = new Map<XWindow, XWindow>()
  /** What the windows of other programs stay above, by process. */
  const parents = new Map<number, XWindow>()

  return {
    /**
     * Tells each title that the windows of a program get. New ones have an empty one before they are seen. The process may
     * still have to start, and may be another one later. The listener answers whether it knows the window.
     */
    async followTitles(
      processId: () => number | undefined,
      listener: (window: XWindow, title: string) => boolean,
    ) {
      // By its number, a new window belongs to the same program as one that is known.
      const programOf = (window: XWindow) => window & ~client.display.resource_mask
      let known: { processId: number; program: number } | undefined
      const isKnown = (window: XWindow) =>
        known?.processId === processId() && known?.program === programOf(window)
      const unnamed = new Set<XWindow>()

      const readTitle = async (window: XWindow) => {
        const [[owner], title] = await Promise.all([
          readNumbers(window, atoms._NET_WM_PID),
          read(window, atoms._NET_WM_NAME),
        ])
        // It is still being made.
        if (owner === undefined) return
        const parent = parents.get(owner)
        if (parent) setParent(window, parent)
        // Nothing else of the windows of others is our business.
        if (owner !== processId()) return hear(window, NOTHING)
        // Chromium has others, such as those of its file dialogs, with numbers of their own.
        if (listener(window, String(title))) known = { processId: owner, program: programOf(window) }
      }
      const meet = (window: XWindow) => {
        hear(window, PropertyChange)
        // It may have its title already.
        readTitle(window)
      }

      client.on('event', (event) => {
        if (event.name === 'PropertyNotify' && event.atom === atoms._NET_WM_NAME) {
          // A moment later it is seen: that is too soon to ask for anything.
          if (unnamed.delete(event.wid)) listener(event.wid, '')
          readTitle(event.wid)
        } else if (event.name === 'DestroyNotify') unnamed.delete(event.wid)
        else if (event.name !== 'CreateNotify' || event.overrideRedirect) return
        else if (event.parent === root) {
          if (isKnown(event.wid)) unnamed.add(event.wid)
          meet(event.wid)
        }
        // What a graphics card draws comes in a window of its own.
        else if (curtains.has(event.parent)) client.RaiseWindow(curtains.get(event.parent)!)
      })
      hear(root, SubstructureNotify)
      // The first may be there already, about to be shown or in the hands of the window manager.
      const shown = await readNumbers(root, atoms._NET_CLIENT_LIST)
      for (const window of [...(await readChildren(root)), ...shown]) meet(window)
    },

    /** What the window manager leaves free of the first screen. */
    async findScreen(): Promise<Bounds> {
      const xinerama = await ask<XineramaExtension>((callback) => client.require('xinerama', callback))
      const screens = xinerama && (await ask<Bounds[]>(xinerama.QueryScreens))
      const screen = screens?.[0]
      if (!screen) throw new Error('There is no screen.')
      // Of all screens together.
      const [left = 0, top = 0, width = Infinity, height = Infinity] = await readNumbers(
        root,
        atoms._NET_WORKAREA,
      )
      const [x, y] = [Math.max(screen.x, left), Math.max(screen.y, top)]
      return {
        x,
        y,
        width: Math.min(screen.x + screen.width, left + width) - x,
        height: Math.min(screen.y + screen.height, top + height) - y,
      }
    },

    /** Keeps what is typed. When it is released, all of it goes to the window that has the keyboard by then. */
    holdKeyboard(): () => void {
      const [now, pointerGoesOn, keyboardWaits] = [0, 1, 0] as const
      client.GrabKeyboard(root, false, now, pointerGoesOn, keyboardWaits, () => {})
      return () => client.UngrabKeyboard(now)
    },

    /** The window that gets what people type. */
    async findKeyboard(): Promise<XWindow | undefined> {
      return (await ask<{ focus: XWindow }>((callback) => client.GetInputFocus(callback)))?.focus
    },

    setTitle(window: XWindow, title: string) {
      client.ChangeProperty(0, window, atoms._NET_WM_NAME, atoms.UTF8_STRING, 8, Buffer.from(title))
    },

    /** What is seen of the window where nothing is drawn yet, as "#rrggbb". */
    setBackground(window: XWindow, color: string) {
      client.ChangeWindowAttributes(window, { backgroundPixel: pixel(color) })
    },

    /** Hangs a curtain before all that is drawn in the window. Answers what takes it away. */
    cover(window: XWindow, color: string): () => void {
      const curtain = client.AllocID()
      const wideEnough = 16_000
      const backgroundPixel = pixel(color)
      client.CreateWindow(curtain, window, 0, 0, wideEnough, wideEnough, 0, 0, 0, 0, { backgroundPixel })
      client.MapWindow(curtain)
      curtains.set(window, curtain)
      hear(window, PropertyChange | SubstructureNotify)
      return () => {
        curtains.delete(window)
        hear(window, PropertyChange)
        client.DestroyWindow(curtain)
      }
    },

    /**
     * Takes a window out of the hands of the window manager: it has no frame, stands above all others on every desktop,
     * and never gets the keyboard.
     */
    leaveToItself(window: XWindow) {
      const kind = [atoms._NET_WM_WINDOW_TYPE_NOTIFICATION]
      client.ChangeProperty(0, window, atoms._NET_WM_WINDOW_TYPE, atoms.ATOM, 32, kind)
      client.ChangeWindowAttributes(window, { overrideRedirect: true })
      client.GetWindowAttributes(window, (gone, attributes) => {
        if (gone || attributes.mapState === 0) return true
        // It was faster, and has the keyboard. The one before gets it back when this one goes, and comes anew.
        client.UnmapWindow(window)
        client.MapWindow(window)
      })
    },

    /** The window manager has it again, and leaves the keyboard where it is until people turn to the window. */
    giveBack(window: XWindow) {
      client.UnmapWindow(window)
      const kind = [atoms._NET_WM_WINDOW_TYPE_NORMAL]
      client.ChangeProperty(0, window, atoms._NET_WM_WINDOW_TYPE, atoms.ATOM, 32, kind)
      client.ChangeProperty(0, window, atoms._NET_WM_USER_TIME, atoms.CARDINAL, 32, [0])
      client.ChangeWindowAttributes(window, { overrideRedirect: false })
      client.MapWindow(window)
    },

    /** Whether the window manager gives the keyboard to the window, when that opens or people turn to it. */
    setTakesKeyboard(window: XWindow, on: boolean) {
      const speaksOfKeyboard = 1
      const hints = [speaksOfKeyboard, Number(on), 0, 0, 0, 0, 0, 0, 0]
      client.ChangeProperty(0, window, atoms.WM_HINTS, atoms.WM_HINTS, 32, hints)
    },

    setParent,
    /** The same for all windows that a program opens from now on. Answers how to end it. */
    setParentOfAll(processId: number, parent: XWindow): () => void {
      parents.set(processId, parent)
      return () => parents.delete(processId)
    },

    setState(window: XWindow, state: XWindowState, on: boolean) {
      const changed = atoms[`_NET_WM_STATE_${state.toUpperCase() as Uppercase<XWindowState>}`]
      client.SendClientMessage(root, window, atoms._NET_WM_STATE, 32, [on ? 1 : 0, changed, 0, 1])
    },
  }

  /** The window stays above its parent, wherever people click. */
  function setParent(window: XWindow, parent: XWindow) {
    client.ChangeProperty(0, window, atoms.WM_TRANSIENT_FOR, atoms.WINDOW, 32, [parent])
  }

  function hear(window: XWindow, eventMask: number) {
    client.ChangeWindowAttributes(window, { eventMask })
  }

  async function readChildren(window: XWindow): Promise<XWindow[]> {
    const tree = await ask<{ children: XWindow[] }>((callback) => client.QueryTree(window, callback))
    return tree?.children ?? []
  }

  async function readNumbers(window: XWindow, property: number): Promise<number[]> {
    const data = await read(window, property)
    return Array.from({ length: data.length / 4 }, (_, at) => data.readUInt32LE(at * 4))
  }

  async function read(window: XWindow, property: number): Promise<Buffer> {
    const answer = await ask<{ data: Buffer }>((callback) =>
      client.GetProperty(0, window, property, 0, 0, 1024, callback),
    )
    return answer?.data ?? Buffer.alloc(0)
  }
}

const { PropertyChange, SubstructureNotify } = x11.eventMask
const NOTHING = 0

/** A colour such as "#rrggbb", as the X server has it. */
export function pixel(color: string): number {
  const opaque = 0xff000000
  return opaque + Number.parseInt(color.slice(1), 16)
}

type XConnection = {
  client: XClient
  root: XWindow
  /**
   * Nothing when the X server refuses: mostly, a window has gone meanwhile. Nor when it has ended itself, which the package
   * tells nobody who waits.
   */
  ask<Answer>(question: (callback: XAnswer<Answer>) => void): Promise<Answer | undefined>
}
type XAnswer<Answer> = (error: Error | null, answer: Answer) => boolean

export function connect({ sharesMemory = false } = {}): Promise<XConnection> {
  return new Promise((resolve, reject) => {
    // Without a name, the package would look for one on the network.
    if (!process.env.DISPLAY) throw new Error('There is no X server.')
    const client = x11.createClient({ shm: sharesMemory }, (error, display) => {
      if (error) return reject(error)
      // The windows keep the application alive, not this connection.
      client.stream.unref()
      // The package would know names by the numbers that another server has for them.
      client.atoms = { ...client.atoms }
      resolve({ client, root: display.screen[0]!.root, ask: askUntilClosed(client.stream) })
    })
    // A window may have gone before we reach it. A server that refuses us says so here, too.
    client.on('error', () => {})
  })
}

function askUntilClosed(stream: XClient['stream']): XConnection['ask'] {
  const waiting = new Set<() => void>()
  stream.once('close', () => {
    for (const giveUp of waiting) giveUp()
  })
  return (question) =>
    new Promise((resolve) => {
      if (stream.destroyed) return resolve(undefined)
      const giveUp = () => resolve(undefined)
      waiting.add(giveUp)
      question((error, answer) => {
        waiting.delete(giveUp)
        resolve(error ? undefined : answer)
        return true
      })
    })
}

const ATOMS = [
  'ATOM',
  'CARDINAL',
  'UTF8_STRING',
  'WINDOW',
  'WM_HINTS',
  'WM_TRANSIENT_FOR',
  '_NET_CLIENT_LIST',
  '_NET_WM_NAME',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WM_STATE_ABOVE',
  '_NET_WM_STATE_DEMANDS_ATTENTION',
  '_NET_WM_STATE_SKIP_TASKBAR',
  '_NET_WM_USER_TIME',
  '_NET_WM_WINDOW_TYPE',
  '_NET_WM_WINDOW_TYPE_NORMAL',
  '_NET_WM_WINDOW_TYPE_NOTIFICATION',
  '_NET_WORKAREA',
] as const

/** The numbers that names have on this server. */
async function knowAtoms({ client, ask }: XConnection): Promise<Record<(typeof ATOMS)[number], number>> {
  const atoms = ATOMS.map(async (name) => {
    const atom = await ask<number>((callback) => client.InternAtom(false, name, callback))
    return [name, atom] as const
  })
  return Object.fromEntries(await Promise.all(atoms)) as Record<(typeof ATOMS)[number], number>
}
