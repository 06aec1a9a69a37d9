import { on } from 'node:events'
import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app } from '@brondal/shell/app.ts'
import { InstanceHangs, type InstanceStart } from '@brondal/shell/system/single-instance.ts'
import { MAIN_WINDOW_SIZE } from '../main-window/size.ts'
import { restoreColorScheme } from '../windows/color-scheme.ts'
import { PAGES_ORIGIN } from '../windows/page-files.ts'
import { installProcessErrorHandlers } from './process-errors.ts'
import { userDataFolder } from './user-data.ts'

/** Every further start of the program. They are kept for whoever asks, however long the application still loads. */
export const laterStarts = on(app, 'second-instance') as AsyncIterable<[InstanceStart]>

/** What every kind of start needs, before Chromium or any other program begins. */
export function prepareProcess(): void {
  installProcessErrorHandlers()
  // On a slow line, Node.js would give up the one address that answers for another that leads nowhere.
  setDefaultAutoSelectFamilyAttemptTimeout(1000)
  app.setName(PRODUCT.name)
  const { env } = process
  app.setPath(
    'userData',
    userDataFolder({ env, isPackaged: app.isPackaged, appData: app.getPath('appData') }),
  )
  restoreColorScheme()
  app.firstPage = PAGES_ORIGIN
  app.firstSize = MAIN_WINDOW_SIZE
  if (process.platform === 'win32') {
    // Hidden windows go on drawing, and speaking does not turn other programs down.
    app.commandLine.appendSwitch('disable-features', 'CalculateNativeWinOcclusion,AudioDuckingWin')
  }
}

/** Answers false when the application runs already: it then takes over what this start wants. */
export async function becomeTheOneInstance(): Promise<boolean> {
  try {
    return await app.requestSingleInstanceLock()
  } catch (error) {
    if (!(error instanceof InstanceHangs)) throw error
    const { endHangingInstance } = await import('./second-start.ts')
    await endHangingInstance(error)
    return becomeTheOneInstance()
  }
}
