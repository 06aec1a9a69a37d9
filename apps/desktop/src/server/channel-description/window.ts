/*
 * Opens, reuses and closes the window in which a channel description is written, and holds what
 * that window is about. The request becomes a state, which openDialog takes along; the address
 * carries only its short parts, and the page asks for the rest through shownDescription. For a
 * form, the window that asked is watched as well, so that the writer hears when nobody is left to
 * take the text.
 */
import type {
  ChannelDescriptionWindowState,
  OpenChannelDescriptionWindow,
} from '@brondal/shared/channel-description/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { ServerCall } from '../../session/subject.ts'
import { broadcast, sendToWindow } from '../../windows/broadcast.ts'
import type { Dialog } from '../../windows/dialog.ts'
import { openDialog, openWindowOf, requestShownBy } from '../../windows/dialogs.ts'

let timesOpened = 0

const WINDOW: Dialog<ChannelDescriptionWindowState> = {
  size: [560, 520],
  minimum: [420, 360],
  background: '#28282e',
  title: () => t('channelDescription.title'),
  view: 'channel-description',
  beginsWithField: true,
  parameters: ({ mode, channelId, source, showPreview }) => ({
    mode,
    channelId,
    source,
    showPreview: showPreview ? '1' : undefined,
    // The same channel may have another text by now.
    rev: timesOpened,
  }),
  isBoundToTab: true,
  opensBeside: ({ showPreview }) => showPreview,
}

/** What the window is about. The text may be too long for its address. */
export const shownDescription = () => requestShownBy(WINDOW) ?? null

/** Its text has arrived where it belongs. */
export const closeDescriptionWindow = () => openWindowOf(WINDOW)?.destroy()

export async function openDescriptionWindow(
  request: OpenChannelDescriptionWindow = { mode: 'server' },
  { application, window: asker, gone, connectionId, session }: ServerCall,
): Promise<void> {
  // Has to be asked before openDialog, after which there is a window in either case. A reused
  // window has its 'closed' listener already, and a second one would clear the preview twice.
  const isOpen = openWindowOf(WINDOW) !== undefined
  const state = stateFor(request, connectionId)
  // Raised before the window opens, so that its address gets the new number.
  timesOpened += 1
  const tab = { connectionId, serverId: session?.model.serverInfo?.uniqueId }
  const window = await openDialog(WINDOW, state, application.windows, tab, asker)
  if (!isOpen) window.once('closed', clearPreview)
  if (state.mode !== 'form') return
  const tellUnclaimed = () => {
    // Each request makes a state of its own, so this compares objects and not their contents.
    // Listeners of an earlier request stay silent once a later one has taken the window over, or
    // once it is closed.
    if (shownDescription() === state) sendToWindow(window, 'app.channelDescriptionUnclaimed', undefined)
  }
  gone.addEventListener('abort', tellUnclaimed)
  // It shows another channel now.
  asker?.webContents.once('did-navigate-in-page', tellUnclaimed)
}

/** A preview never outlasts the text that it shows. */
const clearPreview = () => broadcast('app.channelDescriptionPreviewCleared', undefined)

function stateFor(
  { mode, initialDescription = '', showPreview, ...named }: OpenChannelDescriptionWindow,
  connectionId?: string,
): ChannelDescriptionWindowState {
  // An id of blanks counts as none, and so does not turn the preview on below.
  const channelId = named.channelId?.trim() || undefined
  return {
    mode,
    channelId,
    name: named.name?.trim() || undefined,
    initialDescription,
    source: named.source?.trim() || undefined,
    showPreview: showPreview ?? (mode === 'server' && channelId !== undefined),
    connectionId,
  }
}
