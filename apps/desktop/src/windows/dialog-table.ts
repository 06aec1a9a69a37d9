import type { RequestChannel, RequestPayload } from '@brondal/shared/messages/index.ts'
import { t } from '../i18n/app-locale.ts'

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
  isBoundToTab?: boolean
  /** Begins anew even when it is opened for the same once more. */
  alwaysReloads?: boolean
  closesWithMainWindow?: boolean
}

type DialogRequest = Extract<RequestChannel, `app.open${string}Window`>

/** The windows whose views exist, by the requests that open them. A new row is served at once. */
export const DIALOGS = {
  'app.openConnectWindow': {
    size: [660, 150],
    minimum: [560, 140],
    background: '#23272e',
    title: () => t('connect.title'),
    view: 'connect',
    closesWithMainWindow: true,
  },
  'app.openChannelTreeWindow': {
    size: [340, 620],
    minimum: [260, 360],
    background: '#23272e',
    title: () => t('channelTree.title'),
    view: 'channel-tree',
  },
} satisfies { [Channel in DialogRequest]?: Dialog<RequestPayload<Channel>> }
