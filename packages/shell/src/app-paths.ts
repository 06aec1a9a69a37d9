import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import path from 'node:path'

export type PathName =
  'home' | 'appData' | 'userData' | 'temp' | 'exe' | 'desktop' | 'documents' | 'downloads'

const changed = new Map<PathName, string>()

export function setPath(name: PathName, folder: string): void {
  changed.set(name, path.resolve(folder))
}

/** `application` is asked for the name of the application only when a folder is called by it. */
export function getPath(name: PathName, application: () => string): string {
  const known = changed.get(name)
  if (known) return known
  switch (name) {
    case 'home':
      return homedir()
    case 'appData':
      return appData()
    case 'userData':
      return path.join(getPath('appData', application), application())
    case 'temp':
      return tmpdir()
    case 'exe':
      return process.execPath
    case 'desktop':
      return userFolder('XDG_DESKTOP_DIR', 'Desktop')
    case 'documents':
      return userFolder('XDG_DOCUMENTS_DIR', 'Documents')
    case 'downloads':
      return userFolder('XDG_DOWNLOAD_DIR', 'Downloads')
  }
}

/**
 * An installed application lies in its resources folder, which an update that was cut short has called "old". In a
 * checkout, that folder lies beside `apps`.
 */
export function isPackagedApp(appPath: string): boolean {
  return /^resources(\.old)?$/.test(path.basename(path.dirname(appPath)))
}

function appData(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? path.join(homedir(), 'AppData/Roaming')
  if (process.platform === 'darwin') return path.join(homedir(), 'Library/Application Support')
  return configFolder()
}

function configFolder(): string {
  const folder = process.env.XDG_CONFIG_HOME ?? ''
  return path.isAbsolute(folder) ? folder : path.join(homedir(), '.config')
}

/** Linux names these folders in the language of their user, and keeps the names in a file of shell variables. */
function userFolder(variable: string, usual: string): string {
  const folder = path.join(homedir(), usual)
  if (process.platform !== 'linux') return folder
  try {
    const names = readFileSync(path.join(configFolder(), 'user-dirs.dirs'), 'utf8')
    const [, name] = names.match(new RegExp(`^${variable}="(.+)"$`, 'm')) ?? []
    return name?.replace('$HOME', homedir()) ?? folder
  } catch {
    return folder
  }
}
