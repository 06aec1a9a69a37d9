import { join } from 'node:path'
import {
  CHANNEL_VIDEO_POPOUT_FRAME,
  POPOUT_SIZES,
  type PopoutFrame,
  WATCH_TOGETHER_POPOUT_FRAME,
} from '@brondal/shared/video/popout-frames.ts'
import type { ChannelVideoWindowMode, ChannelVideoWindowState } from '@brondal/shared/video/records.ts'
import { app, type BrowserWindow, type BrowserWindowOptions } from '@brondal/shell/index.ts'
import { t } from '../i18n/app-locale.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { sendToWindow } from '../windows/broadcast.ts'
import type { Size } from '../windows/dialog.ts'

type Popout = { title: () => string; minimum: Size }

/** Blank windows in which the main window's page draws a part of itself, by the names under which it opens them. */
const POPOUTS: Record<PopoutFrame, Popout> = {
  [CHANNEL_VIDEO_POPOUT_FRAME]: {
    title: () => t('desktop.channelVideoTitle'),
    minimum: [640, 420],
  },
  [WATCH_TOGETHER_POPOUT_FRAME]: {
    title: () => t('watchTogether.title'),
    minimum: [720, 460],
  },
}

/** How such a window opens. Undefined for any other that the page wants. */
export function popoutOptions(url: string, frameName: string): BrowserWindowOptions | undefined {
  if (url !== 'about:blank' || !isPopout(frameName)) return undefined
  const { title, minimum } = POPOUTS[frameName]
  const [minWidth, minHeight] = minimum
  return {
    ...{ ...POPOUT_SIZES[frameName], minWidth, minHeight, useContentSize: true },
    title: title(),
    backgroundColor: '#0a0a0c',
    icon: join(app.getResourcesPath(), 'brand/logo-128.png'),
  }
}

const isPopout = (frameName: string): frameName is PopoutFrame => Object.hasOwn(POPOUTS, frameName)

let videoWindow: BrowserWindow | null = null

/** They live as long as the page that draws them. */
export function followPopouts(
  main: BrowserWindow,
  windows: Pick<AppWindows, 'showMain'>,
  ending: AbortSignal,
) {
  main.webContents.on('did-create-window', (window, { frameName }) => {
    const close = () => window.destroy()
    main.once('closed', close)
    main.webContents.once('did-start-loading', close)
    window.webContents.on('will-navigate', (event) => event.preventDefault())
    window.once('closed', () => {
      main.off('closed', close)
      main.webContents.off('did-start-loading', close)
      // Else nothing of the application would be left to see.
      if (!ending.aborted && !main.isDestroyed() && !main.isVisible()) windows.showMain()
    })
    if (frameName === CHANNEL_VIDEO_POPOUT_FRAME) followVideoWindow(window, main)
  })
}

function followVideoWindow(window: BrowserWindow, main: BrowserWindow): void {
  videoWindow = window
  window.once('closed', () => {
    if (videoWindow === window) videoWindow = null
  })
  const tell = () => sendToWindow(main, 'app.videoWindowChanged', stateOf(window))
  for (const change of ['maximize', 'unmaximize', 'enter-full-screen', 'leave-full-screen'] as const)
    window.on(change, tell)
}

/** Answers the state of the window after the action. */
export function controlVideoWindow({ action }: ChannelVideoWindowMode): ChannelVideoWindowState {
  if (!videoWindow) return { ok: false, maximized: false, fullscreen: false }
  ACTIONS[action]?.(videoWindow)
  return stateOf(videoWindow)
}

const ACTIONS: { [Action in ChannelVideoWindowMode['action']]?: (window: BrowserWindow) => void } = {
  'toggle-maximize': (window) => {
    if (window.isFullScreen()) window.setFullScreen(false)
    else if (window.isMaximized()) window.unmaximize()
    else window.maximize()
  },
  'toggle-fullscreen': (window) => window.setFullScreen(!window.isFullScreen()),
  maximize: (window) => window.maximize(),
  unmaximize: (window) => {
    window.setFullScreen(false)
    window.unmaximize()
  },
  'enter-fullscreen': (window) => window.setFullScreen(true),
  'exit-fullscreen': (window) => window.setFullScreen(false),
  focus: (window) => {
    window.restore()
    window.focus()
  },
}

const stateOf = (window: BrowserWindow): ChannelVideoWindowState => ({
  ok: true,
  maximized: window.isMaximized(),
  fullscreen: window.isFullScreen(),
})
