import type { RequestChannel, RequestPayload } from '@brondal/shared/messages/index.ts'

export type Size = [width: number, height: number]

/** A kind of window beside the main one. There is never more than one window of a kind. */
export type Dialog<Request = unknown> = {
  /** Of the page, without the window's frame. */
  size: Size
  minimum: Size
  background: string
  title(request: Request): string
  /** The view, as the pages name it. */
  view: string
  /** What the view finds beside its name in the window's address. What is empty is left out. */
  parameters?(request: Request): Record<string, string | number | undefined>
  /**
   * Its requests act on the server tab that it was opened for, whatever tab the main window shows. The view finds
   * the tab as `connectionId`.
   */
  isBoundToTab?: boolean | ((request: Request) => boolean)
  /** Stands above all others, and people type on where they are. */
  comesUnasked?: boolean
  /** People type on all the same, but it stands above the main window only. */
  leavesKeyboard?(request: Request): boolean
  /** As far as the screen has room, it leaves free the main window, where people see what comes of it. */
  opensBeside?(request: Request): boolean
  /**
   * People ask for it to write something, and type on at once. Until its field is there, all keys of the desktop wait,
   * also those to talk.
   */
  beginsWithField?: boolean
  /** Begins anew even when it is opened for the same once more. */
  alwaysReloads?: boolean
  /** Until then it stays above the main window. */
  closesWithMainWindow?: boolean
  /** The same with the window that has asked for it. */
  closesWithAsker?: boolean
}

type DialogRequest = Extract<RequestChannel, `app.open${string}Window`>

/**
 * Windows by the requests that open them. One that takes more than to be opened is a `Dialog` of its own, and its request
 * calls `openDialog`.
 */
export type DialogTable = { [Channel in DialogRequest]?: Dialog<RequestPayload<Channel>> }
