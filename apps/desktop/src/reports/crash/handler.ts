import { setImmediate as restOfTheStart } from 'node:timers/promises'
import { tryLoadAddon } from '@brondal/native-bridge/load.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { app, dialog } from '@brondal/shell/index.ts'
import { t } from '../../i18n/app-locale.ts'
import { keepLanguage } from '../../settings/kept-language.ts'
import { runCrashCallback } from './callback.ts'
import {
  buildCallbackCommandsFromLauncher,
  buildCrashLauncher,
  isDummyCrashMainRequested,
  shouldSkipMainCrashHandler,
  shouldSkipPageCrashes,
} from './command-line.ts'
import { adoptDump, crashDumpDirectory } from './dumps.ts'

type CrashHandlerModule = {
  setup_crash_handler(
    component: string,
    dumpFolder: string,
    successCommand: string,
    errorCommand: string,
  ): void
  crash_handler_active?(): boolean
  finalize(): void
  crash?(): void
}

let mainHandlerInitialized = false

/** From now on, whatever crashes opens the crash window. */
export function catchCrashes(): void {
  keepLanguage()
  if (!shouldSkipPageCrashes()) {
    app.on('chromium-crashed', (dump) => runCrashCallback(keepDump(dump)))
    app.on('chromium-killed', () => runCrashCallback({ error: t('pages.chromiumKilled') }))
  }
  if (!shouldSkipMainCrashHandler()) initializeMainCrashHandler()
  if (isDummyCrashMainRequested()) void crashOnRequest()
}

function keepDump(dump: string): { dumpPath: string } | { error: string } {
  try {
    return { dumpPath: adoptDump(dump) }
  } catch (error) {
    return { error: errorMessage(error) }
  }
}

function initializeMainCrashHandler(): boolean {
  if (mainHandlerInitialized) return true
  mainHandlerInitialized = setupCrashHandler('main', crashDumpDirectory(), buildCrashLauncher())
  // However it ends in order: it may be in a hurry.
  if (mainHandlerInitialized) process.once('exit', finalizeMainCrashHandler)
  return mainHandlerInitialized
}

function finalizeMainCrashHandler(): void {
  if (!mainHandlerInitialized) return
  mainHandlerInitialized = false
  try {
    loadCrashHandlerNative()?.finalize()
  } catch (error) {
    console.warn('[crash] finalize failed:', errorMessage(error))
  }
}

function setupCrashHandler(component: string, dumpFolder: string, launcher: string): boolean {
  const module = loadCrashHandlerNative()
  if (!module) return false
  if (module.crash_handler_active?.()) return true
  const { success, error } = buildCallbackCommandsFromLauncher(launcher)
  try {
    module.setup_crash_handler(component, dumpFolder, success, error)
    console.info(`[crash] ${component} crash handler active`)
    return true
  } catch (failure) {
    console.warn(`[crash] failed to initialize ${component} handler:`, errorMessage(failure))
    return false
  }
}

function loadCrashHandlerNative(): CrashHandlerModule | undefined {
  const loaded = tryLoadAddon('crash_handler')
  if (loaded.ok && loaded.exports) return loaded.exports as CrashHandlerModule
  console.warn('[crash] vavevoved_crash_handler.node unavailable:', loaded.ok ? 'missing' : loaded.error)
  return undefined
}

async function crashOnRequest(): Promise<void> {
  await restOfTheStart()
  try {
    triggerTestCrash()
  } catch (error) {
    console.error('[crash] dummy-crash-main failed:', error)
    await dialog.showErrorBox(t('desktop.testCrashFailed'), errorMessage(error))
    await app.exit(1)
  }
}

function triggerTestCrash(): void {
  if (!mainHandlerInitialized)
    throw new Error(
      'Crash-Handler nicht aktiv (vavevoved_crash_handler.node fehlt oder setup fehlgeschlagen)',
    )
  const module = loadCrashHandlerNative()
  if (!module?.crash) throw new Error('crash_handler native module unavailable')
  console.info('[crash] triggering test crash (dummy-crash-main) …')
  module.crash()
}
