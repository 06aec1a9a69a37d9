import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { isInRegistry, removeFromRegistry, windowsCommand, writeRegistry } from './windows-registry.ts'

/**
 * Programs that Windows and macOS start when the user logs in. Linux has a folder of entries for it, which the
 * application fills itself.
 */
export type LoginCommand = { path: string; args: string[] }

/** Whether this program starts at log-in, with exactly these arguments. */
export function getLoginItem(command: LoginCommand = { path: process.execPath, args: [] }): boolean {
  if (process.platform === 'win32') return isInRegistry(RUN_KEY, registryCommand(command))
  if (process.platform !== 'darwin') return false
  try {
    return readFileSync(agentFile(command), 'utf8') === launchAgent(command)
  } catch {
    return false
  }
}

export function setLoginItem({ openAtLogin, ...command }: LoginCommand & { openAtLogin: boolean }): void {
  if (process.platform === 'win32') setInRegistry(openAtLogin, command)
  else if (process.platform === 'darwin') setLaunchAgent(openAtLogin, command)
  else throw new Error('This system has no log-in items.')
}

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run'

function itemName(command: LoginCommand): string {
  return path.basename(command.path, '.exe')
}

function registryCommand(command: LoginCommand): string {
  return windowsCommand([command.path, ...command.args])
}

function setInRegistry(openAtLogin: boolean, command: LoginCommand) {
  const name = itemName(command)
  const done = openAtLogin
    ? writeRegistry(RUN_KEY, name, registryCommand(command))
    : removeFromRegistry(RUN_KEY, name) || !getLoginItem(command)
  if (!done) throw new Error('Windows did not take the log-in item.')
}

function agentFile(command: LoginCommand): string {
  return path.join(homedir(), 'Library/LaunchAgents', `${itemName(command)}.login.plist`)
}

function setLaunchAgent(openAtLogin: boolean, command: LoginCommand) {
  const file = agentFile(command)
  if (!openAtLogin) return rmSync(file, { force: true })
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, launchAgent(command))
}

function launchAgent(command: LoginCommand): string {
  const args = [command.path, ...command.args].map((argument) => `<string>${xmlText(argument)}</string>`)
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${xmlText(itemName(command))}.login</string>
  <key>ProgramArguments</key><array>${args.join('')}</array>
  <key>RunAtLoad</key><true/>
</dict>
</plist>
`
}

function xmlText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
}
