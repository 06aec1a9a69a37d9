import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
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
    startCommand: { path: '/opt/node', args: ['/opt/brondal/main.ts'] },
    getLoginItem: () => false,
    setLoginItem: () => {},
    ...system,
  })
}

test('Linux starts the client by an entry that holds its whole command', async () => {
  const path = join(folder, 'autostart', 'brondal2.desktop')
  const autostart = service({
    startCommand: { path: '/opt/100% "my $apps"/node', args: ['/opt/brondal/main.ts'] },
  })
  expect(await autostart.set({ enabled: true })).toEqual({
    supported: true,
    enabled: true,
    startHidden: false,
  })
  expect(readFileSync(path, 'utf8')).toBe(`[Desktop Entry]
Type=Application
Name=Brondal 2
Exec="/opt/100%% \\\\"my \\\\$apps\\\\"/node" "/opt/brondal/main.ts" --autostart
Terminal=false
X-GNOME-Autostart-enabled=true
`)
  // The desktop's own settings switch an entry off, and a build that has moved is not what it starts.
  const entry = readFileSync(path, 'utf8')
  writeFileSync(path, `${entry}Comment=Chat\n`)
  expect(autostart.get().enabled).toBe(true)
  writeFileSync(path, `${entry}Hidden=true\n`)
  expect(autostart.get().enabled).toBe(false)
  writeFileSync(path, entry)
  vi.stubEnv('APPIMAGE', '/home/zoë/Brondal.AppImage')
  expect(autostart.get().enabled).toBe(false)

  await autostart.set({ enabled: true })
  expect(readFileSync(path, 'utf8')).toContain('Exec="/home/zoë/Brondal.AppImage" --autostart\n')

  expect((await autostart.set({ enabled: false })).enabled).toBe(false)
  expect(existsSync(path)).toBe(false)
})

test.each([
  { portable: '', item: { path: '/opt/node', args: ['/opt/brondal/main.ts', '--autostart'] } },
  { portable: 'D:\\Brondal.exe', item: { path: 'D:\\Brondal.exe', args: ['--autostart'] } },
])(
  'other systems keep a log-in item for what people start: $item.path',
  async ({ portable, item: expected }) => {
    let item: unknown
    vi.stubEnv('PORTABLE_EXECUTABLE_FILE', portable)
    const autostart = service({
      platform: 'win32',
      getLoginItem: (command) => JSON.stringify({ ...command, openAtLogin: true }) === JSON.stringify(item),
      setLoginItem: (next) => {
        item = next
      },
    })
    expect((await autostart.set({ enabled: true })).enabled).toBe(true)
    expect(item).toEqual({ ...expected, openAtLogin: true })
    expect((await autostart.set({ enabled: false })).enabled).toBe(false)
  },
)

test('a log-in item that cannot be read counts as none', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const getLoginItem = () => {
    throw new Error('no registry')
  }
  expect(service({ platform: 'win32', getLoginItem }).get().enabled).toBe(false)
  expect(warn).toHaveBeenCalledWith('[autostart] reading login item failed', expect.any(Error))
})

test('only a start at log-in stays hidden, and only when people want it', async () => {
  const atLogin = ['brondal', '--autostart']
  expect(service().shouldStartHidden(atLogin)).toBe(false)
  const development = service({ isPackaged: false })
  expect(await development.set({ startHidden: true, enabled: true })).toEqual({
    supported: false,
    enabled: false,
    startHidden: true,
  })
  expect((await development.set({ startHidden: 'no' })).startHidden).toBe(true)
  expect(service().shouldStartHidden(atLogin)).toBe(true)
  expect(service().shouldStartHidden(['brondal'])).toBe(false)
  expect(service().shouldStartHidden([...atLogin, 'ts3server://example.org'])).toBe(false)
})
