import { accessSync, constants, readFileSync, realpathSync, statSync } from 'node:fs'
import path from 'node:path'

/** The installed browser that draws the windows, or undefined where there is none. */
export function findChromium(): string | undefined {
  const chosen = process.env.BRONDAL_CHROMIUM
  // A setting that leads nowhere should be noticed, not silently replaced by another browser.
  if (chosen) return isProgram(chosen) ? chosen : undefined
  const places = [...onPath(), ...usualPlaces()]
  return places.find((place) => isProgram(place) && !isSnap(place)) ?? places.find(isProgram)
}

/** Ubuntu shuts some programs in. The one on the path is a link to what starts them all, or a script that names it. */
export function isSnap(program: string): boolean {
  const file = realpathSync(program)
  if (path.basename(file) === 'snap') return true
  try {
    const isScript = statSync(file).size < MOST_BYTES_OF_SCRIPT
    return isScript && readFileSync(file, 'latin1').includes('/snap/bin/')
  } catch {
    // Some programs may be run, but not read. No script is among them.
    return false
  }
}

const MOST_BYTES_OF_SCRIPT = 100_000

const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
]

function onPath(): string[] {
  if (process.platform === 'win32') return []
  const folders = (process.env.PATH ?? '').split(path.delimiter).filter(path.isAbsolute)
  return COMMANDS.flatMap((command) => folders.map((folder) => path.join(folder, command)))
}

function usualPlaces(): string[] {
  if (process.platform === 'win32') {
    const roots = [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
    return [
      'Google/Chrome/Application/chrome.exe',
      'Microsoft/Edge/Application/msedge.exe',
      'Chromium/Application/chrome.exe',
    ].flatMap((program) => roots.flatMap((root) => (root ? [path.join(root, program)] : [])))
  }
  if (process.platform === 'darwin') {
    return ['Google Chrome', 'Microsoft Edge', 'Chromium'].flatMap((name) =>
      ['/Applications', path.join(process.env.HOME ?? '/', 'Applications')].map((folder) =>
        path.join(folder, `${name}.app`, 'Contents/MacOS', name),
      ),
    )
  }
  return []
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return statSync(file).isFile()
  } catch {
    return false
  }
}
