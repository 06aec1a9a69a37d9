import { rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { app } from '@brondal/shell/index.ts'

/** Today's name of the program, then the former one, which installs of that time still have. */
export const LINUX_CLIENT_EXECUTABLE_NAMES = ['brondal2', 'quorvelle2']
export const WINDOWS_CLIENT_EXE_NAMES = ['Brondal 2.exe', 'Quorvelle 2.exe']

/** The folder that an update replaces the client in. */
export const findPackagedInstallRoot = () =>
  dirname(app.isPackaged ? app.getResourcesPath() : process.execPath)

/** The rights of a folder say too little, above all on Windows. */
export async function isInstallDirWritable(folder: string): Promise<boolean> {
  const probe = join(folder, `.brd2-write-probe-${process.pid}-${Date.now()}`)
  try {
    await writeFile(probe, 'ok')
  } catch {
    return false
  }
  await rm(probe, { force: true }).catch(() => {})
  return true
}
