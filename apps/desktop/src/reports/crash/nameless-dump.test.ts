/*
 * Checks that a crash dump loses keys and the owner's name but stays readable. A raw dump is
 * compared text for text in both encodings, as each value is overwritten in its place. A JSON
 * report is parsed again instead, because it is written anew without its naming fields.
 */
import { expect, test } from 'vitest'
import { withoutNames } from './nameless-dump.ts'

const HOME = '/home/ada'

test.each(['utf8', 'utf16le'] as const)('a dump in %s reads as before, and names nobody', (encoding) => {
  const before = [
    '\0libc.so',
    'API_KEY=4711\n0815',
    'HOME=/home/ada',
    'A=1',
    `${HOME}/lib/x.so`,
    '== a = b ==\0',
  ]
  // The value `4711\n0815` and the folder `/home/ada` have nine characters each, hence nine x.
  // `A=1` has three, fewer than the seven from which a variable is overwritten.
  const after = [
    '\0libc.so',
    'API_KEY=xxxxxxxxx',
    'HOME=xxxxxxxxx',
    'A=1',
    'xxxxxxxxx/lib/x.so',
    '== a = b ==\0',
  ]
  const dump = Buffer.from(before.join('\0'), encoding)
  expect(withoutNames(dump, [HOME]).toString(encoding)).toBe(after.join('\0'))
})

test('a report of Node.js keeps what has filled the memory', () => {
  const report = {
    header: {
      event: 'heap out of memory',
      host: 'adas-pc',
      cwd: HOME,
      commandLine: ['node', 'ts3server://home'],
    },
    libuv: [{ type: 'tcp', remoteEndpoint: { ip4: '192.0.2.7' } }],
    environmentVariables: { API_KEY: '4711' },
    sharedObjects: [`${HOME}/lib/x.so`],
  }
  const nameless = withoutNames(Buffer.from(`\n${JSON.stringify(report)}`), [HOME])
  expect(JSON.parse(nameless.toString())).toEqual({
    header: { event: 'heap out of memory' },
    libuv: [{ type: 'tcp' }],
    sharedObjects: ['xxxxxxxxx/lib/x.so'],
  })
  // Nobody knows what is in one that was cut off.
  expect(withoutNames(Buffer.from('{"header":{"host":"adas'), [HOME])).toHaveLength(0)
})
