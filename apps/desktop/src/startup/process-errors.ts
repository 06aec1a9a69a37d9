import { app } from '@brondal/shell/app.ts'
import { ChromiumFailure, FolderFailure } from '@brondal/shell/chromium/failure.ts'
import { InstanceHangs } from '@brondal/shell/system/single-instance.ts'

/** A fault in one place leaves the rest running: it is logged, and people hear of what nobody has caught. */
export function installProcessErrorHandlers(): void {
  // Nobody reads the console any more. To log that would be the next line for it.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
  process.on('uncaughtException', async (error) => {
    if (isBenignUdpSocketError(error)) return console.warn('[main] ignored UDP socket error:', error)
    console.error('[main] uncaughtException:', error)
    await showFault(error?.stack || error?.message || String(error))
  })
  process.on('unhandledRejection', (reason) => {
    if (isBenignUdpSocketError(reason)) console.warn('[main] ignored UDP socket rejection:', reason)
    else console.error('[main] unhandledRejection:', reason)
  })
}

/** Nothing can be done without what has failed, so people get to know why and the application ends. */
export async function endFailedStart(error: unknown): Promise<void> {
  console.error('[main] could not start:', error)
  const { readKeptLanguage } = await import('../settings/kept-language.ts')
  await readKeptLanguage()()
  await openBox
  await showError(await inWords(error))
  await app.exit(1)
}

async function inWords(error: unknown): Promise<string> {
  const { t } = await import('../i18n/app-locale.ts')
  if (error instanceof FolderFailure) return t('start.folderFails', { folder: error.folder })
  if (error instanceof InstanceHangs) return t('start.hangs')
  if (!(error instanceof ChromiumFailure)) return (error as Error).message
  return error.reason ? t('pages.chromiumFails', { reason: error.reason }) : t('pages.noChromium')
}

const shownFaults = new Set<string>()
let openBox: Promise<void> | undefined

/** One fault may come a hundred times a second. There is one box at a time, none comes back, and the log has it all. */
async function showFault(text: string): Promise<void> {
  if (openBox || shownFaults.has(text)) return
  shownFaults.add(text)
  openBox = showError(text).finally(() => {
    openBox = undefined
  })
  await openBox
}

async function showError(text: string): Promise<void> {
  // Loaded when needed: they would delay every start.
  const { dialog } = await import('@brondal/shell/index.ts')
  const { t } = await import('../i18n/app-locale.ts')
  await dialog.showErrorBox(t('common.unexpectedError'), text)
}

const BENIGN_CODES = ['ERR_SOCKET_BAD_PORT', 'ERR_SOCKET_DGRAM_NOT_RUNNING', 'ERR_SOCKET_DGRAM_NOT_CONNECTED']
const BENIGN_TEXT = /ERR_SOCKET_BAD_PORT|ERR_SOCKET_DGRAM|Port should be > 0 and < 65536|Received function/i

/** A datagram that comes as its socket closes harms nobody. */
function isBenignUdpSocketError(error: unknown): boolean {
  const { code, message } = Object(error)
  return BENIGN_CODES.includes(code) || BENIGN_TEXT.test(String(message ?? error ?? ''))
}
