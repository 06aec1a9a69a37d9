import { existsSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app } from '@brondal/shell/app.ts'
import { listedHome, profilePlace } from '@brondal/shell/chromium/profile-place.ts'
import { commandLine } from '@brondal/shell/command-line.ts'
import { dialog } from '@brondal/shell/index.ts'
import { setShellLanguage } from '@brondal/shell/texts.ts'
import { resolveProtocolClientVersion } from '../../application/build-stamp.ts'
import { subscribeAppLocale, t } from '../../i18n/app-locale.ts'
import { initFileLogging, pruneLogs } from '../../logging/log-file.ts'
import { readKeptLanguage } from '../../settings/kept-language.ts'
import { type CrashOutcome, describeFailure, readCrashCallback } from './callback.ts'
import { CRASH_WINDOW_SIZE, crashPageFolder, openCrashWindow } from './crash-window.ts'
import { crashDumpDirectory, forgetOldDumps, takeNamesOut } from './dumps.ts'

/**
 * The program after a crash: it only shows the crash window. What has crashed may go on beside it, so this start has a
 * folder of its own for its lock, its log and its Chromium.
 */
export async function handleCrashReporterCallback(words: readonly string[]): Promise<void> {
  const userData = app.getPath('userData')
  const dumpFolder = crashDumpDirectory()
  const outcome = readCrashCallback(words, dumpFolder)
  const shown = prepareDump(outcome, [homedir(), listedHome(), userData]).finally(() => tidyUp(dumpFolder))
  const speakTheirLanguage = readKeptLanguage()
  app.setPath('userData', path.join(userData, 'crash_window'))
  app.firstSize = CRASH_WINDOW_SIZE
  // With the lock, Chromium starts. Whoever holds it shows an earlier crash, and this dump lies beside that one.
  if (!isInvisible() && !(await app.requestSingleInstanceLock())) {
    await shown
    return app.exit(0)
  }
  startLog()
  console.info('[crash] reporter callback:', outcome)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => app.exit(0))
  subscribeAppLocale(setShellLanguage)
  await speakTheirLanguage()
  try {
    if (isInvisible()) throw new Error('--headless')
    process.once('exit', forgetChromium)
    if (existsSync(path.join(crashPageFolder(), 'index.html'))) await openCrashWindow(shown)
    else await endWithBox(t('crash.errorTitle'), inWords(await shown))
  } catch (error) {
    const reason = t('crash.windowLoadFailed', { error: errorMessage(error) })
    await endWithBox(t('crash.windowErrorTitle'), `${reason}\n\n${inWords(await shown)}`)
  }
}

/** Without a display there can still be somebody who looks into the pages, as tests do. */
const isInvisible = () => commandLine.hasSwitch('headless') && !commandLine.hasSwitch('remote-debugging-port')

/** A dump that may still name people is none that anybody should send. */
async function prepareDump(outcome: CrashOutcome, folders: string[]): Promise<CrashOutcome> {
  try {
    if ('dumpPath' in outcome) await takeNamesOut(outcome.dumpPath, folders)
    return outcome
  } catch (error) {
    return { error: errorMessage(error) }
  }
}

/** Whatever hinders it, people get to know of the crash. */
function tidyUp(dumpFolder: string): Promise<void> {
  return forgetOldDumps(dumpFolder).catch((error) => console.warn('[crash] old dumps not deleted:', error))
}

function startLog(): void {
  const { version, platform, arch } = process
  initFileLogging(path.join(app.getPath('userData'), 'logs'), [
    `${PRODUCT.name} crash window log — version ${resolveProtocolClientVersion()}`,
    `runtime ${version}, ${platform} ${arch}`,
  ])
  pruneLogs()
}

/** The next crash window needs nothing of this one. */
function forgetChromium(): void {
  rmSync(profilePlace(path.join(app.getPath('userData'), 'Chromium')), { recursive: true, force: true })
}

function inWords(outcome: CrashOutcome): string {
  return 'dumpPath' in outcome
    ? t('crash.dumpPath', { path: outcome.dumpPath })
    : t('crash.dumpCreateFailed', { error: describeFailure(outcome) })
}

/** In a box of the system or, where there is none, in the terminal. */
async function endWithBox(title: string, text: string): Promise<void> {
  await dialog.showErrorBox(title, text)
  await app.exit(1)
}
