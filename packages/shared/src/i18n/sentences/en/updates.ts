import { PRODUCT } from '../../../product.ts'
import type { updates as german } from '../de/updates.ts'

export const updates: Record<keyof typeof german, string> = {
  'updates.cutOff': 'The last update was cut short. Version {version} is installed now. Log: {log}',
  'updates.damaged':
    'The update was damaged or changed on its way (its SHA-256 checksum is wrong). It was not installed.',
  'updates.holdsLink':
    'In the update package, “{link}” leads out of it. It was not installed, and your version stays.',
  'updates.incomplete': 'The download is incomplete ({received}/{total} bytes). Please try again.',
  'updates.noChecksum':
    'The update server gives no valid SHA-256 checksum for the update. It was not installed.',
  'updates.noClient': `The update package holds no ${PRODUCT.name} that can be installed. Your version stays.`,
  'updates.noRoom':
    'The update needs {megabytes} MB more free space in {path}. Make some room and try again.',
  'updates.noSetupProgram':
    'The setup program was not found. Please put Brondal2-Setup.exe beside the portable version.',
  'updates.notFromMaker':
    'Version {version} is not from the maker of your client, so it will not be installed.',
  'updates.notInstalled':
    'The update could not be installed. The previous version is unchanged.\n\nLog: {log}',
  'updates.otherSystem': 'The update package is for another operating system. Your version stays.',
  'updates.wrongVersion':
    'The update package holds version {version}, which cannot replace yours. Your version stays.',
}
