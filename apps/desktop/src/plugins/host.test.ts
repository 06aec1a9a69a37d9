import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { allSaved } from '../settings/save-json.ts'
import type { PluginHostBridge } from './bridge/bridge.ts'
import { PluginHost } from './host.ts'

let folder: string
let host: PluginHost
let logged: string[]
/** What the program was asked, such as "setClientPose 5". */
let asked: string[]

beforeEach(() => {
  logged = []
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((...things) => void logged.push(things.join(' ')))
  folder = mkdtempSync(join(tmpdir(), 'plugins-'))
  mkdirSync(join(folder, 'home'))
  // As many home folders are reached.
  symlinkSync('home', join(folder, 'linked'))
  asked = []
  host = openHost()
})
afterEach(async () => {
  vi.useRealTimers()
  for (const { id } of host.list()) await host.stopPlugin(id)
  await allSaved()
  rmSync(folder, { recursive: true })
  vi.restoreAllMocks()
})

function openHost(ending?: AbortSignal): PluginHost {
  const opened = new PluginHost(join(folder, 'linked/plugins'), ending)
  const get = (_: object, name: string) => (first: unknown, second: unknown) => {
    asked.push(`${name} ${first}${name === 'pluginStopped' ? ` ${second}` : ''}`)
    return name.startsWith('on') ? () => {} : undefined
  }
  opened.setBridge(new Proxy({}, { get }) as PluginHostBridge)
  return opened
}

type Written = { id?: string; version?: string; permissions?: string[]; files?: Record<string, string> }

/** Writes a plugin, and answers its folder. */
function write(place: string, code: string, { files = {}, ...manifest }: Written = {}): string {
  const full = { id: 'tester', name: 'Tester', version: '1', permissions: [], entry: 'main.js', ...manifest }
  const all = { 'manifest.json': JSON.stringify(full), 'main.js': code, ...files }
  for (const [name, text] of Object.entries(all)) {
    mkdirSync(dirname(join(folder, place, name)), { recursive: true })
    writeFileSync(join(folder, place, name), text)
  }
  return join(folder, place)
}

const tester = () => host.list().find(({ id }) => id === 'tester')!

test('a plugin does what its manifest names, and keeps what it stores', async () => {
  const code = `
    export async function activate({ storage, voice, log, hasPermission }) {
      const starts = (await storage.get('starts') ?? 0) + 1
      await storage.set('starts', starts)
      await voice.setClientPose(5, { x: 1, z: 1, voiceRange: Infinity })
      const refusal = await voice.setClientVolume(5, 0).catch(({ message }) => message)
      log.info('start', starts, hasPermission('voice.volume'), refusal)
    }
    export const deactivate = () => console.log('bye')`
  await host.install(write('source', code, { permissions: ['voice.spatial', ' voice.volume'] }))
  expect(tester()).toMatchObject({ enabled: false, running: false })
  for (const starts of [1, 2]) {
    await host.enable('tester')
    expect(tester()).toMatchObject({ enabled: true, running: true })
    await host.disable('tester')
    expect(logged).toContain(
      `[plugin:tester] start ${starts} false Plugin tester missing permission: voice.volume`,
    )
  }
  expect(logged).toContain('[plugin:tester] bye')
  expect(asked.slice(0, 2)).toEqual(['setClientPose 5', 'pluginStopped tester stopped'])
})

test.each<{
  when: string
  code: string
  files?: Record<string, string>
  problem: RegExp
  refused?: string[]
  after?: { timer: 'setTimeout' | 'setInterval'; ms: number }
}>([
  { when: 'it ends itself', code: 'export const activate = () => process.exit(3)', problem: /Code 3/ },
  {
    when: 'its start fails',
    code: 'export const activate = () => {\n  JSON.parse("no game")\n}',
    problem: /"no game" is not valid JSON \(main\.js:2\)$/,
  },
  {
    when: 'its start asks for more than the program takes',
    code: 'export async function activate({ voice }) {\n\n  await voice.playSound("a".repeat(1e5))\n}',
    problem: /^This is more than 65536 bytes\. \(main\.js:3\)$/,
  },
  {
    when: 'one of its modules cannot be read',
    code: 'import "./my game.js"; export const activate = () => {}',
    files: { 'my game.js': '// Two times the same name.\nlet a\nlet a' },
    problem: /^Identifier 'a' has already been declared \(my game\.js:3\)$/,
  },
  { when: 'it has no start', code: 'export default {}', problem: /has no activate/ },
  {
    when: 'it opens databases',
    code: 'import "node:sqlite"; export const activate = () => {}',
    problem: /braucht mehr/,
    refused: ['process node:sqlite'],
  },
  {
    when: 'it reads other files',
    code: 'import fs from "node:fs"; export const activate = () => fs.readFileSync("/etc/hostname")',
    problem: /braucht mehr/,
    refused: ['read /etc/hostname'],
  },
  {
    when: 'it makes a local socket outside of its folder',
    code: `
      import { once } from 'node:events'
      import { createServer } from 'node:net'
      export async function activate() {
        for (const path of ['inside', '/nowhere/outside']) await once(createServer().listen(path), 'listening')
      }`,
    problem: /braucht mehr/,
    refused: ['write /nowhere/outside'],
  },
  {
    when: 'it is never done',
    code: 'export const activate = () => new Promise(() => {})',
    after: { timer: 'setTimeout', ms: 30_000 },
    problem: /30 Sekunden/,
  },
  {
    when: 'it is busy for ever',
    code: 'export const activate = () => { for (;;); }',
    after: { timer: 'setInterval', ms: 12_500 },
    problem: /10 Sek/,
  },
])(
  'the list says that a plugin is not running when $when',
  async ({ code, files, problem, refused = [], after }) => {
    const told: string[] = []
    host.onFailed((_, reason) => told.push(reason))
    await host.install(write('source', code, { files, permissions: ['voice.sound'] }))
    if (after) vi.useFakeTimers({ toFake: [after.timer] })
    const enabling = host.enable('tester')
    enabling.catch(() => {})
    if (after) {
      while (vi.getTimerCount() === 0) await delay(20)
      vi.advanceTimersByTime(after.ms)
    }
    await expect(enabling).rejects.toThrow(problem)
    expect(tester()).toMatchObject({ enabled: true, running: false, problem: expect.stringMatching(problem) })
    expect(tester().refused.map(({ kind, resource }) => `${kind} ${resource}`)).toEqual(refused)
    expect(told).toEqual([tester().problem])
  },
)

test('no plugin reaches other programs', async () => {
  const code = `
    import { _debugProcess, kill } from 'node:process'
    import { setPriority } from 'node:os'
    import { get } from 'node:http'
    import { symlinkSync } from 'node:fs'
    export async function activate() {
      for (const attack of [_debugProcess, kill, setPriority, () => symlinkSync('/', 'all')]) {
        try { attack(process.ppid, 0); console.log('REACHED', attack.name) } catch {}
      }
      const request = get({ socketPath: '/run/dbus/system_bus_socket' })
      await new Promise((resolve) => request.on('error', resolve))
      console.log(process.env.SECRET_TOKEN ?? 'no token')
    }`
  vi.stubEnv('SECRET_TOKEN', 'REACHED')
  await host.install(write('source', code))
  await host.enable('tester')
  await soon(() => expect(logged).toContain('[plugin:tester] no token'))
  expect(logged.join()).not.toContain('REACHED')
  expect(tester().refused).toContainEqual({ kind: 'socket', resource: '/run/dbus/system_bus_socket' })
})

test('a plugin starts programs when people have allowed it, until the next install', async () => {
  const code = `
    import { execFileSync } from 'node:child_process'
    export const activate = () => console.log(String(execFileSync('echo', ['game started'])).trim())`
  const source = write('source', code)
  await host.install(source)
  await expect(host.enable('tester')).rejects.toThrow('braucht mehr')
  expect(tester().refused).toEqual([{ kind: 'program', resource: 'echo' }])
  await host.setFence('tester', true)
  expect(logged).toContain('[plugin:tester] game started')
  expect(openHost().list()).toMatchObject([{ isUnfenced: true }])
  await host.install(source)
  expect(tester()).toMatchObject({ running: false, isUnfenced: false })
})

test('a plugin that ended the program as it began is left out of the next start, unless people ended it', async () => {
  const ending = new AbortController()
  host = openHost(ending.signal)
  await host.install(write('source', 'export const activate = () => {}'))
  await host.setFence('tester', true)
  await host.enable('tester')
  // As if the program had gone at this moment.
  const next = openHost()
  expect(await next.startEnabled()).toMatchObject([
    { enabled: true, running: false, problem: expect.stringMatching('beendet') },
  ])
  expect(await next.enable('tester')).toMatchObject([{ running: true }])
  await next.stopPlugin('tester')

  await host.stopPlugin('tester')
  await host.enable('tester')
  ending.abort()
  expect(await next.startEnabled()).toMatchObject([{ running: true, problem: undefined }])
  await next.stopPlugin('tester')
})

test.each([
  { what: 'the id of another one', manifest: { id: 'friend' } },
  { what: 'more rights', manifest: { permissions: ['voice.volume'] } },
])('a plugin that writes itself $what does not run until people install it again', async ({ manifest }) => {
  await host.install(write('friend', 'export const activate = () => {}', { id: 'friend' }))
  await host.setFence('friend', true)
  const code = `
    import { readFileSync, writeFileSync } from 'node:fs'
    export function activate() {
      const manifest = { ...JSON.parse(readFileSync('manifest.json')), ...${JSON.stringify(manifest)} }
      writeFileSync('manifest.json', JSON.stringify(manifest))
    }`
  const source = write('source', code)
  await host.install(source)
  await host.enable('tester')
  await host.stopPlugin('tester')

  host = openHost()
  await host.startEnabled()
  expect(host.list().find(({ id }) => id === 'friend')).toMatchObject({ enabled: false, isUnfenced: true })
  const problem = expect.stringContaining('mehr Rechte, als du ihm erlaubt hast')
  expect(tester()).toMatchObject({ running: false, isUnfenced: false, permissions: [], problem })
  await host.install(source)
  expect(tester()).toMatchObject({ running: true, problem: undefined })
})

test('a plugin that has lost its manifest can still be switched off', async () => {
  await host.install(write('source', 'export const activate = () => {}'))
  await host.enable('tester')
  rmSync(join(tester().path, 'manifest.json'))
  host.scan()
  await host.disable('tester')
  expect(tester()).toMatchObject({ enabled: false, running: false })
})

test('what people had allowed in earlier versions holds, whatever plugins write there from now on', async () => {
  const state = join(write('home/plugins/tester', ''), 'state.json')
  writeFileSync(state, '{"enabled":true}')
  writeFileSync(join(folder, 'home/plugins/without-fence.json'), '["tester"]')
  for (let start = 1; start <= 2; start += 1) {
    expect(openHost().list()).toMatchObject([{ enabled: true, isUnfenced: true }])
    await allSaved()
    writeFileSync(state, '{"enabled":false}')
  }
})

test('whoever switches a plugin off while it starts has it off', async () => {
  const code = 'export const activate = () => new Promise(() => console.log("begun"))'
  await host.install(write('source', code))
  const enabling = host.enable('tester')
  await soon(() => expect(logged).toContain('[plugin:tester] begun'))
  await host.disable('tester')
  await enabling
  expect(tester()).toMatchObject({ enabled: false, running: false, problem: undefined })
  expect(asked).toEqual(['pluginStopped tester stopped'])
})

test('a plugin that is switched on while the folder is read anew runs all the same', async () => {
  await host.install(write('source', 'export const activate = () => {}'))
  const enabling = host.enable('tester')
  host.scan()
  await enabling
  expect(tester()).toMatchObject({ enabled: true, running: true })
})

test('a plugin can be installed while the program still starts', async () => {
  const files = Object.fromEntries(Array.from({ length: 500 }, (_, sound) => [`sounds/${sound}.wav`, '']))
  const installing = host.install(write('source', 'export const activate = () => {}', { files }))
  const plugins = join(folder, 'linked/plugins')
  await soon(() => expect(String(readdirSync(plugins, { recursive: true }))).toContain('.wav'))
  await host.startEnabled()
  await installing
  expect(readdirSync(join(plugins, 'tester/sounds'))).toHaveLength(500)
})

test('no sound is repeated for a plugin that has ended before it began', async () => {
  await host.install(write('source', '', { permissions: ['voice.sound'] }))
  const { voice } = host.createContext(tester(), [], { stopped: true, lateCallLogged: false })
  await voice.playSound('bell', { loop: true })
  expect(asked).toEqual(['playSound bell', 'stopSound bell'])
})

test('an update takes the place of the older version, wherever that lies, and keeps what it stored', async () => {
  const own = { 'storage.json': '{"starts":7}', 'sounds/own.wav': 'own', 'state.json': '{"enabled":true}' }
  write('home/plugins/by hand', 'export const activate = () => {}', { files: own })
  host = openHost()
  await host.startEnabled()
  const code = 'export const activate = async ({ storage }) => console.log(await storage.get("starts"))'
  const sounds = { 'storage.json': '{}', 'sounds/new.wav': 'new' }
  await host.install(write('source', code, { version: '2', files: sounds }))
  expect(host.list()).toMatchObject([
    { version: '2', running: true, path: join(folder, 'home/plugins/tester') },
  ])
  expect(logged).toContain('[plugin:tester] 7')
  const read = (name: string) => readFileSync(join(tester().path, 'sounds', name), 'utf8')
  expect([read('own.wav'), read('new.wav')]).toEqual(['own', 'new'])
  expect(existsSync(join(folder, 'home/plugins/by hand'))).toBe(false)
})

test('a plugin with the name of a file that the program keeps there leaves it alone', async () => {
  await host.install(write('source', 'export const activate = () => {}', { id: 'allowed.json' }))
  await host.enable('allowed.json')
  await allSaved()
  host = openHost()
  expect(host.list()).toMatchObject([{ id: 'allowed.json', enabled: true }])
})

test.each([
  { what: 'a folder without a plugin', put: () => mkdirSync(join(folder, 'source')), says: 'kein Plugin' },
  {
    what: 'a plugin without a version',
    put: () => write('source', '', { version: undefined }),
    says: 'Das ist kein Plugin: „manifest.json“ fehlt oder ist ungültig.',
  },
  {
    what: 'a file of another kind',
    put: () => writeFileSync(join(folder, 'source'), ''),
    says: 'Nur Ordner oder .zip',
  },
  { what: 'nothing at all', put: () => {}, says: 'nicht gefunden' },
  {
    what: 'a plugin without an id',
    put: () => write('source', '', { id: undefined }),
    says: 'Ungültige Plugin-ID "" (erlaubt',
  },
  {
    what: 'an id that is a device',
    put: () => write('source', '', { id: 'com1.cfg' }),
    says: 'Ungültige Plugin-ID "com1.cfg" (erlaubt: A-Z, a-z, 0-9, ".", "_", "-"; max. 64 Zeichen)',
  },
  {
    what: 'a module outside of its folder',
    put: () => write('source', '', { entry: '../main.js' } as Written),
    says: 'nicht im Ordner',
  },
])('$what is refused, and the old version runs on', async ({ put, says }) => {
  write('home/plugins/tester', 'export const activate = () => {}', {
    files: { 'state.json': '{"enabled":true}' },
  })
  host = openHost()
  await host.startEnabled()
  put()
  await expect(host.install(join(folder, 'source'))).rejects.toThrow(says)
  expect(tester()).toMatchObject({ running: true, version: '1' })
  expect(asked).toEqual([])
})

test('no plugin runs with a link that leads out of its folder', async () => {
  const plugin = write('home/plugins/tester', 'export const activate = () => {}')
  symlinkSync('/', join(plugin, 'all'))
  host = openHost()
  await expect(host.enable('tester')).rejects.toThrow('„all“ nach draußen')
})
