import { existsSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'

const LEVELS_SEARCHED = 10

/** Where native modules may lie, in the order in which they are looked for. */
export function candidateNativeDirs(scriptDir = import.meta.dirname, workingDir = process.cwd()): string[] {
  const chosen = process.env.BRD_NATIVE_DIR
  const { resourcesPath } = process as { resourcesPath?: string }
  const folders = [
    ...(chosen ? [chosen] : []),
    ...(resourcesPath ? [join(resourcesPath, 'natives')] : []),
    ...(scriptDir ? nativeDirsUpwards(scriptDir) : []),
    ...nativeDirsUpwards(workingDir),
  ]
  return [...new Set(folders.map((folder) => resolve(folder)))]
}

/** The first place that holds the module: a binary, or a folder of that name that can be loaded like one. */
export function resolveNativePath(fileName: string): string | undefined {
  return candidateNativeDirs()
    .map((folder) => join(folder, fileName))
    .find((path) => existsSync(path))
}

function nativeDirsUpwards(start: string): string[] {
  const folders: string[] = []
  let folder = resolve(start)
  for (let level = 0; level < LEVELS_SEARCHED; level++) {
    folders.push(join(folder, 'native/build', `${process.platform}_${process.arch}`), join(folder, 'natives'))
    if (dirname(folder) === folder) break
    folder = dirname(folder)
  }
  return folders
}
