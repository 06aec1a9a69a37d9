import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { connect } from 'node:net'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from './testing/test-server.ts'

function start(...options: string[]) {
  const server = spawn(process.execPath, [
    join(import.meta.dirname, 'main.ts'),
    '--file-port',
    '0',
    ...options,
  ])
  onTestFinished(() => void server.kill('SIGKILL'))
  return server
}

test.each([{ options: [] }, { options: ['--host', '0.0.0.0'] }])(
  'a server for friends ($options) says where they connect, what it keeps where, and that a port is taken',
  async ({ options }) => {
    const folder = await temporaryFolder()
    const server = start('--port', '0', '--folder', folder, ...options)
    let said = ''
    while (!said.includes('privilege key')) said += (await once(server.stdout, 'data'))[0]
    expect(said).toContain(folder)
    const [, port] = /TCP (\d+) and/.exec(said)!
    const devices = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
    const outside = devices.find(({ internal, family }) => !internal && family === 'IPv4')
    if (outside) expect(said).toContain(`Friends connect to ${outside.address}:${port}`)
    await once(connect(Number(port), outside?.address ?? '127.0.0.1'), 'connect')

    // Nothing here is a terminal that could have closed.
    server.kill('SIGHUP')
    const second = start('--port', port!, '--folder', join(folder, 'second'))
    expect(await text(second.stderr)).toBe(
      `Port ${port} is taken, perhaps by another voice server or another user's npm start. --port chooses another.\n`,
    )
    server.kill('SIGINT')
    expect(await once(server, 'exit')).toEqual([0, null])
  },
)

test.each([
  {
    options: ['--pasword', 'secret'],
    says: /^Unknown option '--pasword'\nThere are --port, [^\n]*\n$/,
  },
  {
    options: [],
    keptByNpm: { npm_config_password: 'secret', npm_config_new_key: 'true' },
    says: 'npm has kept --password and --new-key for itself. Options come after "--": npm run voice-server -- --password … --new-key\n',
  },
  {
    options: ['--max-clients', '0'],
    says: '--max-clients takes a whole number from 1 to 100000, not "0".\n',
  },
  { options: ['--port', '99x'], says: '--port takes a whole number from 0 to 65534, not "99x".\n' },
])('whoever starts a server reads what is wrong: $says', async ({ options, keptByNpm, says }) => {
  for (const [name, value] of Object.entries({ npm_lifecycle_event: 'voice-server', ...keptByNpm }))
    vi.stubEnv(name, value)
  const server = start('--folder', await temporaryFolder(), ...options)
  vi.unstubAllEnvs()
  expect(await text(server.stderr)).toMatch(says)
})
