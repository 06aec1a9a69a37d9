/** What we use of the package, which brings no types. */
declare module 'x11' {
  /** Answers true for an error that needs no event of its own. */
  type Callback<Answer> = (error: Error | null, answer: Answer) => unknown
  type Atom = number

  export type XEvent =
    | { name: 'CreateNotify'; wid: number; parent: number; overrideRedirect: boolean }
    | { name: 'DestroyNotify'; wid: number }
    | { name: 'ReparentNotify'; wid: number; parent: number }
    | { name: 'MapNotify'; wid: number; overrideRedirect: boolean }
    | { name: 'PropertyNotify'; wid: number; atom: Atom }
    | { name: 'FocusIn'; mode: number }
    | { name: 'MappingNotify' }
    | { name: `XI${RawInputEvent}`; detail: number }

  type RawInputEvent = 'RawKeyPress' | 'RawKeyRelease' | 'RawButtonPress' | 'RawButtonRelease'
  export type XInputExtension = {
    AllMasterDevices: number
    XISelectEvents(window: number, selection: { deviceId: number; mask: readonly RawInputEvent[] }): void
  }

  export type XineramaExtension = {
    QueryScreens(callback: Callback<{ x: number; y: number; width: number; height: number }[]>): void
  }

  export type XTestExtension = {
    FakeInput(type: number, detail: number, time: 0, root: number, x: 0, y: 0): void
  }

  export type ShmSegment = {
    size: number
    buffer: Buffer
    /** Reads a part of a window into the buffer. */
    getImage(
      window: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      format: 2,
      offset: 0,
      callback: Callback<{ depth: number; size: number }>,
    ): void
    detach(): void
  }
  export type ShmExtension = { createSegment(bytes: number, callback: Callback<ShmSegment>): void }
  export type CompositeExtension = { RedirectWindow(window: number, kind: 0): void }

  export type XClient = {
    // For requests that the package does not know.
    seq_num: number
    pack_stream: { put(request: Buffer): void; submit(): void }
    replies: Record<number, [read: (reply: Buffer) => unknown, callback: Callback<never>]>
    stream: import('node:net').Socket
    /** Of the number of a window, these bits tell those of one program apart. The others name the program. */
    display: { resource_mask: number }
    /** The numbers of the names that it knows already. */
    atoms: Record<string, Atom>
    on(event: 'error', listener: (error: Error) => void): void
    on(event: 'event', listener: (event: XEvent) => void): void
    InternAtom(onlyKnown: boolean, name: string, callback: Callback<Atom>): void
    GetAtomName(atom: Atom, callback: Callback<string>): void
    GetGeometry(window: number, callback: Callback<{ depth: number; width: number; height: number }>): void
    QueryTree(window: number, callback: Callback<{ children: number[] }>): void
    AllocID(): number
    CreateWindow(
      window: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      border: 0,
      depth: 0,
      kind: 0,
      visual: 0,
      values: { backgroundPixel?: number; backgroundPixmap?: number; overrideRedirect?: boolean },
    ): void
    ReparentWindow(window: number, parent: number, x: number, y: number): void
    CreatePixmap(picture: number, window: number, depth: number, width: number, height: number): void
    FreePixmap(picture: number): void
    CreateGC(context: number, window: number, values: { subwindowMode: 1 }): void
    FreeGC(context: number): void
    CopyArea(
      from: number,
      to: number,
      context: number,
      fromX: 0,
      fromY: 0,
      toX: 0,
      toY: 0,
      width: number,
      height: number,
    ): void
    MapWindow(window: number): void
    UnmapWindow(window: number): void
    RaiseWindow(window: number): void
    DestroyWindow(window: number): void
    ChangeWindowAttributes(
      window: number,
      values: {
        eventMask?: number
        backgroundPixel?: number
        backgroundPixmap?: number
        overrideRedirect?: boolean
      },
    ): void
    ChangeProperty(
      mode: 0,
      window: number,
      property: Atom,
      type: Atom,
      bits: 8 | 32,
      data: Buffer | number[],
    ): void
    GetWindowAttributes(window: number, callback: Callback<{ mapState: number }>): void
    GetInputFocus(callback: Callback<{ focus: number }>): void
    /** One bit for each key that is down. */
    QueryKeymap(callback: Callback<Buffer>): void
    GetProperty(
      remove: 0,
      window: number,
      property: Atom,
      type: 0,
      offset: number,
      length: number,
      callback: Callback<{ type: Atom; data: Buffer }>,
    ): void
    GetImage(
      format: 2,
      window: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      callback: Callback<{ data: Buffer }>,
    ): void
    GrabKeyboard(
      window: number,
      ownEvents: false,
      time: 0,
      pointerMode: 1,
      keyboardMode: 0,
      callback: Callback<number>,
    ): void
    UngrabKeyboard(time: 0): void
    GetKeyboardMapping(firstKey: number, keys: number, callback: Callback<number[][]>): void
    ChangeKeyboardMapping(firstKey: number, symbolsPerKey: number, symbols: number[]): void
    require(extension: 'xinput', callback: Callback<XInputExtension>): void
    require(extension: 'xinerama', callback: Callback<XineramaExtension>): void
    require(extension: 'randr', callback: Callback<{ majorOpcode: number }>): void
    require(extension: 'composite', callback: Callback<CompositeExtension>): void
    require(extension: 'shm', callback: Callback<ShmExtension>): void
    require(extension: 'xtest', callback: Callback<XTestExtension>): void
    SendClientMessage(to: number, about: number, type: Atom, bits: 32, data: number[]): void
  }

  const x11: {
    eventMask: { FocusChange: number; PropertyChange: number; SubstructureNotify: number }
    createClient(
      options: { shm: boolean; display?: string },
      callback: Callback<{ client: XClient; screen: { root: number }[] }>,
    ): XClient
  }
  export default x11
}
