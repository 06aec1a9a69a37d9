import type { ViewPreferences } from '@brondal/shared/preferences/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app, type BrowserWindow } from '@brondal/shell/index.ts'
import type { MainWindowLayout } from '../windows/app-windows.ts'
import { windowBackground } from '../windows/color-scheme.ts'
import { openPageWindow } from '../windows/page-window.ts'
import { popoutOptions } from './popouts.ts'
import { MAIN_WINDOW_SIZE } from './size.ts'

const MAIN_WINDOW_MIN_NORMAL = { width: 900, height: 540 }
const MAIN_WINDOW_MIN_TREE_ONLY = { height: 400 }
const TREE_ONLY_FIXED_WIDTH_PX = 480
const MAIN_WINDOW_BG_DARK = '#1f2329'

/** In the layout that it was left in. */
export function openMainWindow({ showInfoPanel, channelTreePoppedOut }: ViewPreferences): BrowserWindow {
  const mode = showInfoPanel || channelTreePoppedOut ? 'normal' : 'tree-only'
  const options = {
    title: PRODUCT.name,
    ...MAIN_WINDOW_SIZE,
    ...(mode === 'tree-only' && { width: TREE_ONLY_FIXED_WIDTH_PX }),
    backgroundColor: windowBackground(MAIN_WINDOW_BG_DARK),
  }
  const window = openPageWindow('', options, popoutOptions)
  applyMainWindowLayoutMode(window, mode)
  // It may come back as narrow as the tree.
  window.on('unmaximize', () => layout === 'normal' && applyMainWindowLayoutMode(window, layout))
  if (process.env.BRONDAL_DEVTOOLS === '1' && !app.isPackaged) window.webContents.toggleDevTools()
  return window
}

/** As wide as people had the window before only the tree was left in it. */
let normalWidth = MAIN_WINDOW_MIN_NORMAL.width
let layout: MainWindowLayout

/** With nothing but the channel tree in it, the window is as wide as that. */
export function applyMainWindowLayoutMode(window: BrowserWindow, mode: MainWindowLayout): void {
  layout = mode
  const { width, height } = window.getNormalBounds()
  if (mode === 'normal') {
    const { width: minWidth, height: minHeight } = MAIN_WINDOW_MIN_NORMAL
    window.setMaximumSize(0, 0)
    window.setMinimumSize(minWidth, minHeight)
    // The limits hold from the next change of size on, and the window may still be as narrow as the tree.
    if (width < minWidth || height < minHeight) {
      window.setSize(width < minWidth ? normalWidth : width, Math.max(height, minHeight))
    }
    return
  }
  if (width >= MAIN_WINDOW_MIN_NORMAL.width) normalWidth = width
  const [frameWidth] = window.getFrameSize()
  window.setMinimumSize(TREE_ONLY_FIXED_WIDTH_PX + frameWidth, MAIN_WINDOW_MIN_TREE_ONLY.height)
  window.setMaximumSize(TREE_ONLY_FIXED_WIDTH_PX + frameWidth, 0)
  // Nobody wants the whole screen for the tree alone. What the window comes back to, its limits make narrow.
  if (window.isMaximized()) {
    window.unmaximize()
    return
  }
  const [, contentHeight] = window.getContentSize()
  window.setContentSize(TREE_ONLY_FIXED_WIDTH_PX, contentHeight)
}
