/*
 * Adds, removes and looks for an entry that starts a command at log-in. On Windows it is a value
 * under the user's Run key, on macOS a launch agent file in the home folder. Looking builds its
 * text with the same function as writing, one for each system, so a change to either function
 * makes entries written earlier look absent.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { isInRegistry, removeFromRegistry, windowsCommand, writeRegistry } from './windows-registry.ts'

/**
 * Programs that Windows and macOS start when the user logs in. Linux has a folder of entries for it, which the
 * application fills itself.
 */
export type LoginCommand = { path: string; args: string[] }
/** What the system keeps. People see it by its name in the settings of their system. */
type LoginItem = LoginCommand & { name: string }

/** Whether the command runs at log-in, with exactly these arguments. */
export function getLoginItem(item: LoginItem): boolean {
  if (process.platform === 'win32') return isInRegistry(RUN_KEY, registryCommand(item))
  if (process.platform !== 'darwin') return false
  try {
    // The whole file is compared, so another path, argument or order counts as not set. A missing
    // file throws and counts the same.
    return readFileSync(agentFile(item), 'utf8') === launchAgent(item)
  } catch {
    return false
  }
}

export function setLoginItem({ openAtLogin, ...item }: LoginItem & { openAtLogin: boolean }): void {
  if (process.platform === 'win32') setInRegistry(openAtLogin, item)
  else if (process.platform === 'darwin') setLaunchAgent(openAtLogin, item)
  else throw new Error('This system has no log-in items.')
}

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run'

function registryCommand(command: LoginCommand): string {
  return windowsCommand([command.path, ...command.args])
}

function setInRegistry(openAtLogin: boolean, item: LoginItem) {
  // A removal that fails still counts as done when the entry cannot be found afterwards, as when
  // it was never there.
  const done = openAtLogin
    ? writeRegistry(RUN_KEY, item.name, registryCommand(item))
    : removeFromRegistry(RUN_KEY, item.name) || !getLoginItem(item)
  if (!done) throw new Error('Windows did not take the log-in item.')
}

function agentFile({ name }: LoginItem): string {
  return path.join(homedir(), 'Library/LaunchAgents', `${name}.login.plist`)
}

function setLaunchAgent(openAtLogin: boolean, item: LoginItem) {
  const file = agentFile(item)
  // With `force`, removing an agent that does not exist is no error.
  if (!openAtLogin) return rmSync(file, { force: true })
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, launchAgent(item))
}

function launchAgent(item: LoginItem): string {
  // Each argument is an element of its own, so spaces in it need no quoting.
  const args = [item.path, ...item.args].map((argument) => `<string>${xmlText(argument)}</string>`)
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${xmlText(item.name)}.login</string>
  <key>ProgramArguments</key><array>${args.join('')}</array>
  <key>RunAtLoad</key><true/>
</dict>
</plist>
`
}

function xmlText(text: string): string {
  // The ampersand goes first: after the others, "<" would become "&lt;" and then "&amp;lt;".
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
}
