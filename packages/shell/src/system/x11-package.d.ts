/** What we use of the package, which brings no types. */
declare module 'x11' {
  /** Answers true for an error that needs no event of its own. */
  type Callback<Answer> = (error: Error | null, answer: Answer) => unknown
  type Atom = number

  export type XEvent =
    | { name: 'CreateNotify'; wid: number; parent: number; overrideRedirect: boolean }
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

  export type XClient = {
    stream: import('node:net').Socket
    on(event: 'error', listener: (error: Error) => void): void
    on(event: 'event', listener: (event: XEvent) => void): void
    InternAtom(onlyKnown: boolean, name: string, callback: Callback<Atom>): void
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
      values: { backgroundPixel: number },
    ): void
    MapWindow(window: number): void
    RaiseWindow(window: number): void
    DestroyWindow(window: number): void
    ChangeWindowAttributes(
      window: number,
      values: { eventMask?: number; backgroundPixel?: number; overrideRedirect?: boolean },
    ): void
    ChangeProperty(
      mode: 0,
      window: number,
      property: Atom,
      type: Atom,
      bits: 8 | 32,
      data: Buffer | number[],
    ): void
    GetProperty(
      remove: 0,
      window: number,
      property: Atom,
      type: 0,
      offset: number,
      length: number,
      callback: Callback<{ data: Buffer }>,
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
    require(extension: 'xtest', callback: Callback<XTestExtension>): void
    SendClientMessage(to: number, about: number, type: Atom, bits: 32, data: number[]): void
  }

  const x11: {
    eventMask: { FocusChange: number; PropertyChange: number; SubstructureNotify: number }
    createClient(
      options: { shm: false; display?: string },
      callback: Callback<{ client: XClient; screen: { root: number }[] }>,
    ): XClient
  }
  export default x11
}
