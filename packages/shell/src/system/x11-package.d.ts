/** What we use of the package, which brings no types. */
declare module 'x11' {
  /** Answers true for an error that needs no event of its own. */
  type Callback<Answer> = (error: Error | null, answer: Answer) => unknown
  type Atom = number

  export type XEvent =
    | { name: 'CreateNotify'; wid: number; parent: number; overrideRedirect: boolean }
    | { name: 'MapNotify'; wid: number; overrideRedirect: boolean }
    | { name: 'PropertyNotify'; wid: number; atom: Atom }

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
    ChangeWindowAttributes(window: number, values: { eventMask?: number; backgroundPixel?: number }): void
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
    SendClientMessage(to: number, about: number, type: Atom, bits: 32, data: number[]): void
  }

  const x11: {
    eventMask: { PropertyChange: number; SubstructureNotify: number }
    createClient(
      options: { shm: false; display?: string },
      callback: Callback<{ client: XClient; screen: { root: number }[] }>,
    ): void
  }
  export default x11
}
