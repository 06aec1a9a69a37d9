import { commandLine } from '../command-line.ts'
import type { OpenTray } from './contract.ts'

/** Rejects where the system has no place for one. */
export const openTray: OpenTray = async (name, look, events) => {
  if (commandLine.hasSwitch('headless')) throw new Error('There is no display.')
  const open = await openerOf(process.platform)
  return open(name, look, events)
}

async function openerOf(platform: string): Promise<OpenTray> {
  if (platform === 'win32') return (await import('./windows-tray.ts')).openWindowsTray
  if (platform === 'darwin') return (await import('./mac-tray.ts')).openMacTray
  return (await import('./linux-tray.ts')).openLinuxTray
}
