import { PRODUCT } from '@brondal/shared/product.ts'
import { dialog, shell } from '@brondal/shell/index.ts'
import { t } from '../../../i18n/app-locale.ts'
import type { UpdateVersion } from '../../check.ts'
import { isPathInside } from './elevation.ts'

const LINUX_RELEASE_DOWNLOAD_BASE = `https://${PRODUCT.webDomain}/client2/linux`

/** Its channel may be another one than people have chosen: until something is released, all get betas. */
type NewAppImage = Pick<UpdateVersion, 'version' | 'channel'>

/** An AppImage is one file that people have put somewhere. It is mounted where nobody can write. */
export function isLinuxAppImageRuntime(
  installRoot: string,
  { APPIMAGE = '', APPDIR = '' }: NodeJS.ProcessEnv = process.env,
): boolean {
  if (process.platform !== 'linux' || !APPIMAGE.trim()) return false
  return /(^|\/)\.mount_[^/]/.test(installRoot) || isPathInside(installRoot, APPDIR.trim())
}

/** Offers people to load the new one themselves. Answers what they have read. */
export async function offerAppImageManualUpdate(update: NewAppImage): Promise<string> {
  const url = linuxAppImageDownloadUrl(update)
  const text = t('desktop.updateAppImageManualBody', { version: update.version.toString(), url })
  console.info(`[updater] runs from the AppImage ${process.env.APPIMAGE}, to be loaded by hand: ${url}`)
  try {
    const { response } = await dialog.showMessageBox({
      type: 'info',
      title: t('desktop.updaterWindowTitle'),
      message: t('desktop.updateAppImageManualTitle'),
      detail: text,
      buttons: [t('desktop.updateAppImageOpenDownload'), t('common.cancel')],
      defaultId: 0,
      cancelId: 1,
    })
    if (response === 0) await shell.openExternal(url)
  } catch (error) {
    console.warn('[updater] AppImage download hint failed:', error)
  }
  return text
}

export function linuxAppImageDownloadUrl({ version, channel }: NewAppImage): string {
  const { major, minor, patch, build } = version
  const folder = `${major}.${minor}.${patch}${channel === 'beta' ? 'b' : ''}${build > 0 ? `-${build}` : ''}`
  return `${LINUX_RELEASE_DOWNLOAD_BASE}/${folder}/Brondal2-${version}-x64.AppImage`
}
