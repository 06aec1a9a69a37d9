/** What a page sends to the main process, one message a frame. */
export type FromPage =
  | { hello: string }
  /** After a new connection: the requests that an earlier one has carried. */
  | { awaits: number[] }
  | { ask: number; name: string; args: unknown[] }
  | { tell: string; args: unknown[] }
  | { note: PageNote }

export type ToPage =
  | { answer: number; value: unknown }
  | { refuse: number; error: PlainError }
  | { event: string; args: unknown[] }
  /** The page answers by a note as soon as it has dealt with all before it. */
  | { milestone: true }

/** What is left of an error on its way: what it says, and the `key` or `id` by which programs know it, if it has one. */
export type PlainError = { message: string; key?: string; id?: number }

/** What the shell wants to know of its windows, beside what the application and its pages tell each other. */
export type PageNote =
  | { about: 'focus'; focused: boolean }
  | { about: 'size'; content: Size; screen: Size }
  | { about: 'seen' }
  | { about: 'key'; input: KeyInput }
  | { about: 'button'; input: MouseInput }
  /** Keys that the page knows to be down may have gone up. */
  | { about: 'lostKeys' }
  | { about: 'contextMenu'; menu: ContextMenuParams }
  | { about: 'newWindow'; address: string; frameName: string }
  | { about: 'files' }
  | { about: 'milestone' }
  | { about: 'close' }

export type Size = { width: number; height: number }

type HeldModifiers = { control: boolean; shift: boolean; alt: boolean; meta: boolean }

export type KeyInput = HeldModifiers & {
  type: 'keyDown' | 'keyUp'
  /** The character or the name of the key, as in `KeyboardEvent.key`. */
  key: string
  /** The place on the keyboard, as in `KeyboardEvent.code`. */
  code: string
  isAutoRepeat: boolean
  /** What a page answers when it is asked by a `shell-key` event: people write with it there, for example. */
  isNeeded?: boolean
  /** Of a key of the system that goes up: no other key and no button has gone down since it did. */
  isAlone?: boolean
}

export type MouseInput = HeldModifiers & {
  type: 'mouseDown' | 'mouseUp'
  /** As in `MouseEvent.button`. */
  button: number
}

export type ContextMenuParams = {
  x: number
  y: number
  isEditable: boolean
  selectionText: string
  editFlags: { canCut: boolean; canCopy: boolean; canPaste: boolean; canSelectAll: boolean }
}

export type SystemNotification = {
  title: string
  text: string
  /** A later one with the same name takes its place. One without a name has a place of its own. */
  name: string
  image?: { width: number; height: number; rgba: Uint8Array }
}
/** Where the system shows none of ours, the page's own has to do. */
export type NotificationEnd = 'clicked' | 'closed' | 'impossible'

/** What the bridge script of a window gets: the only things of the main process that reach into a page. */
export type PageBridge = {
  contextBridge: {
    /**
     * Publishes one object under a property of the page's window. The page calls its functions, which run here.
     * Arguments, results and what listeners receive are copied. Functions can be arguments or results themselves,
     * not fields of either.
     */
    exposeInMainWorld(property: string, api: Record<string, unknown>): void
  }
  ipcRenderer: {
    invoke(name: string, ...args: unknown[]): Promise<unknown>
    send(name: string, ...args: unknown[]): void
    /** Answers a function that ends exactly this subscription. */
    on(name: string, listener: (...values: unknown[]) => void): () => void
  }
  webUtils: {
    /** The path of a picked or dropped file, and an empty text for any other. */
    getPathForFile(file: File): string
  }
  /** The `additionalArguments` of the window. */
  args: string[]
}
