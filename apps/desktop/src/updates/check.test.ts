import type { UpdateChannel } from '@brondal/shared/updates/records.ts'
import { expect, test } from 'vitest'
import { newestBuild, readBuilds } from './check.ts'

const here = { platform: 'linux', arch: 'x64' }
const build = (patch: number, more = {}) => ({ version: { major: 2, minor: 14, patch }, ...here, ...more })
const later = { major: 2, minor: 14, patch: 2, timestamp: 5 }

test.each<{ when: string; channel?: UpdateChannel; answer: object; offered?: string }>([
  {
    when: 'both channels have some',
    answer: { release: [build(1)], beta: [build(2)] },
    offered: 'release 2.14.1',
  },
  {
    when: 'nothing is released',
    answer: { release: [], beta: [build(2), build(1)] },
    offered: 'beta 2.14.2',
  },
  { when: 'there is no beta', channel: 'beta', answer: { release: [build(1)] } },
  {
    when: 'all are for others',
    answer: { release: [build(1, { platform: 'Linux' }), build(1, { arch: 'ia32' })] },
  },
  {
    when: 'one was built again',
    answer: { release: [build(2), build(2, { version: later }), build(2)] },
    offered: 'release 2.14.2 [5]',
  },
  {
    when: 'the service says more than we know',
    answer: {
      msg: 'Hello',
      count: 3,
      updater: [build(9)],
      release: [null, 'build', here, build(9, { version: { major: 'two' } }), build(1)],
    },
    offered: 'release 2.14.1',
  },
])('when $when, $offered is offered', ({ channel = 'release', answer, offered }) => {
  const newest = newestBuild(readBuilds({ success: true, ...answer }), channel, here)
  expect(newest && `${newest.channel} ${newest.version.toString(true)}`).toBe(offered)
})

test('a service that refuses offers nothing', () => {
  expect(() => readBuilds({ success: false, release: [build(1)] })).toThrow('unknown error')
  expect(() => readBuilds(null)).toThrow('unknown error')
})
