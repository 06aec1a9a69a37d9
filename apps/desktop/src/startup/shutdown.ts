import { app, type BrowserWindow, dialog } from '@brondal/shell/index.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { t } from '../i18n/app-locale.ts'
import { allSaved } from '../settings/save-json.ts'
import type { AppVoice } from '../voice/service.ts'

const SHUTDOWN_WITHIN_MS = 5000

export type Quitting = {
  /** Asks first when servers are connected, and where to keep a running recording. */
  quit(): Promise<void>
  /** Windows may close from then on. */
  isQuitting(): boolean
}

/** However the application is ended, it leaves every server first. It asks in the main window. */
export function prepareQuitting(
  connections: ConnectionService,
  voice: Pick<AppVoice, 'getState' | 'stopRecording'>,
  mainWindow: () => BrowserWindow | null,
): Quitting {
  let isAsking = false
  let isQuitting = false

  app.on('before-quit', (event) => {
    // Whoever asks once more does not want to wait.
    if (isQuitting) return
    isQuitting = true
    event.preventDefault()
    shutDown(connections)
  })
  // Ctrl+C reaches us more than once: from the terminal, and from those who started us.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => isQuitting || app.quit())

  return {
    isQuitting: () => isQuitting,
    async quit() {
      if (isAsking) return
      isAsking = true
      try {
        const window = mainWindow()
        if (!(await mayQuit(connections, window))) return
        if (window) await keepRecording(voice, window)
        app.quit()
      } finally {
        isAsking = false
      }
    },
  }
}

async function mayQuit(connections: ConnectionService, window: BrowserWindow | null): Promise<boolean> {
  if (!window || !hasActiveServerConnections(connections)) return true
  window.show()
  const { response } = await dialog.showMessageBox(window, {
    type: 'question',
    title: t('desktop.closeConfirmTitle'),
    message: t('desktop.closeConfirmMessage'),
    detail: t('desktop.closeConfirmDetail'),
    buttons: [t('desktop.closeConfirmQuitConnected'), t('common.cancel')],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}

async function keepRecording(voice: Parameters<typeof prepareQuitting>[1], window: BrowserWindow) {
  if (!voice.getState().recording) return
  window.show()
  await voice.stopRecording(window).catch((error) => console.warn('[main] the recording is lost:', error))
}

function hasActiveServerConnections(connections: ConnectionService): boolean {
  return connections
    .listConnections()
    .connections.some(({ state }) => state !== 'disconnected' && state !== 'error')
}

async function shutDown(connections: ConnectionService): Promise<void> {
  console.info('[main] quitting')
  setTimeout(() => app.exit(0), SHUTDOWN_WITHIN_MS)
  try {
    await connections.shutdown()
  } catch (error) {
    console.warn('Shutdown cleanup failed:', error)
  }
  await allSaved()
  app.exit(0)
}
