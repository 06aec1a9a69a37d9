import { expect, test } from 'vitest'
import { switchesIn } from './command-line.ts'

const debugging = '--remote-debugging-port=0'

test.each([
  { args: ['--autostart', '--headless', debugging, 'brd://join'], switches: ['--headless', debugging] },
  { args: ['brd://join', debugging], switches: [] },
  { args: ['brd:join', debugging], switches: [] },
  { args: ['--updated', '', debugging], switches: [] },
  { args: ['--', debugging], switches: [] },
])('of $args, Chromium gets $switches', ({ args, switches }) => {
  expect(switchesIn(args)).toEqual(switches)
})
