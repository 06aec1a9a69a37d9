import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { app, shell } from '@brondal/shell/index.ts'
import { Failure } from '../../i18n/failure.ts'

/** Started from a stick, without having been installed. */
export const isPortableApp = () => portableFolder() !== ''

/** Opens the setup program that a portable build carries. */
export async function launchPortableInstaller(version: string): Promise<void> {
  const installer = resolvePortableInstallerPath(version)
  if (!installer) throw new Failure('updates.noSetupProgram')
  const refusal = await shell.openPath(installer)
  if (refusal) throw new Error(refusal)
}

/** The setup program of a portable build: its own, else the one of this version beside it, else any. */
export function resolvePortableInstallerPath(
  version: string,
  { portableDir = portableFolder(), resourcesPath = app.getResourcesPath() } = {},
): string | undefined {
  if (!portableDir) return undefined
  const own = join(resourcesPath, 'installer/Brondal2-Setup.exe')
  if (existsSync(own)) return own
  const beside = listFolder(portableDir).filter((name) => /^(brondal|quorvelle)2-setup-.+\.exe$/i.test(name))
  const wanted = [`Brondal2-Setup-${version}.exe`, `Quorvelle2-Setup-${version}.exe`]
  const name =
    wanted.find((name) => beside.includes(name)) ??
    beside.find((name) => /^brondal2-/i.test(name)) ??
    beside[0]
  return name && join(portableDir, name)
}

const portableFolder = () => process.env.PORTABLE_EXECUTABLE_DIR?.trim() ?? ''

function listFolder(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
