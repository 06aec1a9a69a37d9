import type { updates as german } from '../de/updates.ts'

export const updates: Record<keyof typeof german, string> = {
  'updates.cutOff': 'The last update was cut short. Version {version} is installed now. Log: {log}',
  'updates.noRoom':
    'The update needs {megabytes} MB more free space in {path}. Make some room and try again.',
  'updates.noSetupProgram':
    'The setup program was not found. Please put Brondal2-Setup.exe beside the portable version.',
  'updates.notInstalled':
    'The update could not be installed. The previous version is unchanged.\n\nLog: {log}',
}
