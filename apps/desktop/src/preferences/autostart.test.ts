import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AutostartService, type AutostartSystem } from './autostart.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'autostart-'))
  vi.stubEnv('XDG_CONFIG_HOME', ` ${folder} `)
  vi.stubEnv('APPIMAGE', '')
  vi.stubEnv('PORTABLE_EXECUTABLE_FILE', '')
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

function service(system: Partial<AutostartSystem> = {}) {
  return new AutostartService(folder, {
    platform: 'linux',
    isPackaged: true,
    executable: '/opt/brondal/brondal',
    getLoginItem: () => false,
    setLoginItem: () => {},
    ...system,
  })
}

test('Linux starts the client by an entry whose program path is one argument', () => {
  const path = join(folder, 'autostart', 'brondal2.desktop')
  const autostart = service({ executable: '/opt/100% "my $apps"/brondal' })
  expect(autostart.set({ enabled: true })).toEqual({ supported: true, enabled: true, startHidden: false })
  expect(readFileSync(path, 'utf8')).toBe(`[Desktop Entry]
Type=Application
Name=Brondal 2
Exec="/opt/100%% \\\\"my \\\\$apps\\\\"/brondal" --autostart
Terminal=false
X-GNOME-Autostart-enabled=true
`)
  vi.stubEnv('APPIMAGE', '/home/zoë/Brondal.AppImage')
  autostart.set({ enabled: true })
  expect(readFileSync(path, 'utf8')).toContain('Exec="/home/zoë/Brondal.AppImage" --autostart\n')

  expect(autostart.set({ enabled: false }).enabled).toBe(false)
  expect(existsSync(path)).toBe(false)
})

test('other systems keep a log-in item for the file that people start', () => {
  let item: unknown
  vi.stubEnv('PORTABLE_EXECUTABLE_FILE', 'D:\\Brondal.exe')
  const autostart = service({
    platform: 'win32',
    getLoginItem: (command) => JSON.stringify({ ...command, openAtLogin: true }) === JSON.stringify(item),
    setLoginItem: (next) => {
      item = next
    },
  })
  expect(autostart.set({ enabled: true }).enabled).toBe(true)
  expect(item).toEqual({ path: 'D:\\Brondal.exe', args: ['--autostart'], openAtLogin: true })
  expect(autostart.set({ enabled: false }).enabled).toBe(false)
})

test('a log-in item that cannot be read counts as none', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const getLoginItem = () => {
    throw new Error('no registry')
  }
  expect(service({ platform: 'win32', getLoginItem }).get().enabled).toBe(false)
  expect(warn).toHaveBeenCalledWith('[autostart] reading login item failed', expect.any(Error))
})

test('only a start at log-in stays hidden, and only when people want it', () => {
  const atLogin = ['brondal', '--autostart']
  expect(service().shouldStartHidden(atLogin)).toBe(false)
  const development = service({ isPackaged: false })
  expect(development.set({ startHidden: true, enabled: true })).toEqual({
    supported: false,
    enabled: false,
    startHidden: true,
  })
  expect(development.set({ startHidden: 'no' }).startHidden).toBe(true)
  expect(service().shouldStartHidden(atLogin)).toBe(true)
  expect(service().shouldStartHidden(['brondal'])).toBe(false)
})
