import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { isRtlLocale } from '@brondal/shared/i18n/languages.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app, BrowserWindow, ipcMain, protocol, shell } from '@brondal/shell/index.ts'
import { resolveProtocolClientVersion } from '../../application/build-stamp.ts'
import { getAppLocale, t } from '../../i18n/app-locale.ts'
import { windowBackground } from '../../windows/color-scheme.ts'
import { answerPageRequest, PAGES_ORIGIN } from '../../windows/page-files.ts'
import { bugReportUrl, type CrashReportFiles, resolveUploadFiles, sendCrashReport } from '../crash-report.ts'
import { reportOsLabel } from '../os-label.ts'
import { type CrashOutcome, describeFailure } from './callback.ts'

export const CRASH_WINDOW_SIZE = { width: 1000, height: 620 }

export const crashPageFolder = () => path.join(app.getResourcesPath(), 'crash-ui')

const BRIDGE_SCRIPT = fileURLToPath(import.meta.resolve('./page-bridge.ts'))

/** What the crash page shows. */
type CrashUiConfig = {
  dumpPath?: string
  errorMessage?: string
  /** The names of what would be sent. */
  files: string[]
  direction: 'ltr' | 'rtl'
  strings: Record<string, string>
}

/** It opens while the dump is still prepared. The program ends with it. */
export async function openCrashWindow(outcome: Promise<CrashOutcome>): Promise<void> {
  await app.whenReady()
  protocol.handle(new URL(PAGES_ORIGIN).protocol.slice(0, -1), ({ url }) =>
    answerPageRequest(new URL(url), crashPageFolder()),
  )
  answerCrashPage(outcome)
  const window = new BrowserWindow({
    ...CRASH_WINDOW_SIZE,
    minWidth: 780,
    minHeight: 480,
    show: false,
    comesUnasked: true,
    title: t('desktop.crashTitle'),
    icon: path.join(app.getResourcesPath(), 'brand/logo-128.png'),
    backgroundColor: windowBackground('#1e2023'),
    webPreferences: { preload: BRIDGE_SCRIPT },
  })
  window.once('ready-to-show', () => {
    window.show()
    window.flashFrame(true)
  })
  window.on('focus', () => window.flashFrame(false))
  await window.loadURL(`${PAGES_ORIGIN}/index.html`)
}

function answerCrashPage(outcome: Promise<CrashOutcome>): void {
  const findDump = async () => {
    const crash = await outcome
    return 'dumpPath' in crash ? crash.dumpPath : undefined
  }
  // The application may have been started again meanwhile, and writes another log.
  const files = findDump().then(resolveUploadFiles)
  const support = `mailto:${PRODUCT.supportAddress}?subject=${encodeURIComponent(`${PRODUCT.name} Crash Report`)}`

  ipcMain.handle('crash.getConfig', async () => describeCrash(await outcome, await files))
  ipcMain.handle('crash.showDump', async () => showFile(await findDump()))
  ipcMain.handle('crash.showFiles', async () => {
    await showFile(await findDump())
    await showFile((await files).logPaths[0])
  })
  ipcMain.handle('crash.openForm', () => shell.openExternal(bugReportUrl()))
  ipcMain.handle('crash.writeToSupport', () => shell.openExternal(support))
  ipcMain.handle('crash.send', async ({ sender }, email: string, note: string) => {
    const report = {
      email,
      note,
      files: await files,
      clientVersion: resolveProtocolClientVersion(),
      osPlatform: reportOsLabel(),
    }
    const progress = (share: number) => sender.send('crash.progress', share)
    return untilClosed((signal) => sendCrashReport(report, { signal, progress })).catch((error) => {
      console.warn('[crash] report not sent:', error)
      return { ok: false, error: 'network', message: errorMessage(error) || error.code }
    })
  })
}

const showFile = async (file?: string) => file && shell.showItemInFolder(file)

const closing = new AbortController()
const sendings = new Set<Promise<unknown>>()

/** Whoever closes the window ends what it sends, and that has something to tidy up. */
function untilClosed<Result>(send: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  const sending = send(closing.signal).finally(() => sendings.delete(sending))
  sendings.add(sending)
  return sending
}

app.on('window-all-closed', async () => {
  closing.abort()
  await Promise.allSettled(sendings)
  await app.exit(0)
})

function describeCrash(outcome: CrashOutcome, files: CrashReportFiles): CrashUiConfig {
  const dumpPath = 'dumpPath' in outcome ? outcome.dumpPath : undefined
  const names = [files.dumpPath, ...files.logPaths].filter((file) => file !== undefined)
  return {
    dumpPath,
    errorMessage: 'dumpPath' in outcome ? undefined : describeFailure(outcome),
    files: names.map((file) => path.basename(file)),
    direction: isRtlLocale(getAppLocale()) ? 'rtl' : 'ltr',
    strings: {
      lang: getAppLocale(),
      title: t('desktop.crashTitle'),
      ...Object.fromEntries(TEXTS.map((name) => [name, t(`crash.ui.${name}`)])),
      // Where the link really leads.
      openPageLink: bugReportUrl().replace(/^https?:\/\//, ''),
    },
  }
}

const TEXTS = [
  'heading',
  'subtitle',
  'instructions',
  'supportLabel',
  'important',
  'dumpLabel',
  'dumpFailedPrefix',
  'reportHint',
  'emailLabel',
  'emailPlaceholder',
  'noteLabel',
  'notePlaceholder',
  'reportButton',
  'openFilesButton',
  'filesPreview',
  'emailRequired',
  'noDump',
  'noFiles',
  'uploading',
  'uploadSuccess',
  'uploadFailed',
  'uploadCsrfFailed',
] as const
