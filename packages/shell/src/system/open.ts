import { spawn } from 'node:child_process'
import { access } from 'node:fs/promises'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { runPowerShell } from './powershell.ts'
import { runProgram } from './run-program.ts'

/** Hands addresses, files and folders to the programs that the system has for them. */
export const shell = {
  /** Which addresses may be opened is the caller's decision. */
  async openExternal(url: string): Promise<void> {
    const address = new URL(url)
    // "C:\\Games\\start.exe" is read as an address with the scheme "c:".
    if (address.protocol.length < 3) throw new Error(`Not an address: ${url}`)
    const failure = await handOver(
      process.platform === 'win32' ? ['rundll32.exe', 'url.dll,FileProtocolHandler'] : OPENER,
      address.href,
    )
    if (failure) throw new Error(failure)
  },

  /** Answers an empty text, or what went wrong. */
  async openPath(target: string): Promise<string> {
    const file = path.resolve(target)
    try {
      await access(file)
    } catch (error) {
      return (error as Error).message
    }
    if (process.platform !== 'win32') return handOver(OPENER, file)
    const end = await runPowerShell('Invoke-Item -LiteralPath $given', file)
    return end.code === 0 ? '' : end.errors.trim() || 'The file could not be opened.'
  },

  async showItemInFolder(target: string): Promise<void> {
    const file = path.resolve(target)
    if (process.platform === 'win32') {
      // Explorer reads its command line by rules of its own. No path on Windows can hold a quote.
      await runProgram('explorer.exe', [`/select,"${file}"`], { windowsVerbatimArguments: true })
    } else if (process.platform === 'darwin') {
      await runProgram('open', ['-R', file])
    } else if (!(await selectInFileManager(file))) {
      await shell.openPath(path.dirname(file))
    }
  },
}

const OPENER = [process.platform === 'darwin' ? 'open' : 'xdg-open']

/** How long a program may take to report a failure. Some openers run as long as what they have opened. */
const FAILURE_WITHIN_MS = 3000

/** Answers an empty text, or what went wrong. The opened program outlives this one. */
function handOver([program = '', ...args]: string[], target: string): Promise<string> {
  return new Promise((resolve) => {
    const child = spawn(program, [...args, target], { detached: true, stdio: 'ignore' })
    const goingWell = setTimeout(() => resolve(''), FAILURE_WITHIN_MS)
    const settle = (failure: string) => {
      clearTimeout(goingWell)
      resolve(failure)
    }
    child.on('error', (error) => settle(error.message))
    child.on('exit', (code) =>
      settle(code === 0 ? '' : `${program} found no program for ${target} (${code})`),
    )
    child.unref()
  })
}

async function selectInFileManager(file: string): Promise<boolean> {
  // dbus-send parts its lists at commas.
  const address = pathToFileURL(file).href.replaceAll(',', '%2C')
  const end = await runProgram('dbus-send', [
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  ])
  return end.code === 0
}
