/*
 * Runs whole logs through `redactLogs` and compares what would be sent. The table takes one line
 * at a time, and as every call starts a new context, the numbers of the tokens begin at 1 in each
 * case. The tests after it cover what a single line cannot show: names shared between logs,
 * records dropped with their further lines, the time that hostile-looking lines take, and the
 * shortening of long logs.
 */
import { expect, test } from 'vitest'
import { redactLogs } from './log-redaction.ts'
import { keepLogTail, MAX_LOG_BYTES } from './log-tail.ts'

/** One of them lies in a home folder, and the other one on a stick. */
const OWN = { program: '/media/ada/brondal2', data: '/home/Ada B/.config/Brondal 2' }
/**
 * Dropping a record ends only at a line that begins with a date and time like this one.
 */
const START = '[2031-05-04 20:15:16.123] [INFO]'

// The second case needs both passes. `input=` makes the address a server, `<server-1>`, while the
// connect target leaves addresses to the IP rule, which writes `<ip-1>`. The last pass over the
// whole log knows that both stand for one address and puts `<server-1>` there as well. A path
// without quotes around it runs to the end of its line, which is why `(<path>` has lost its
// closing bracket.
test.each([
  // Where people meet
  {
    line: 'connect target my-server:9987 (input=my-server)',
    sent: 'connect target <server-1>:9987 (input=<server-1>)',
  },
  {
    line: 'connect target 192.0.2.7:9987 (input=192.0.2.7)',
    sent: 'connect target <server-1>:9987 (input=<server-1>)',
  },
  {
    line: 'DNS voice.example. and connecting to server failed',
    sent: 'DNS <server-1>. and connecting to server failed',
  },
  { line: 'asked https://ada:pw@voice.test:80/x?y', sent: 'asked https://<server-1>:80/x?y' },
  {
    line: 'remote="home" host: \'garden\' port=5 server=5',
    sent: 'remote="<server-1>" host: \'<server-2>\' port=5 server=5',
  },
  {
    line: 'Voice.Example.org, my-host.lan and voice.example.org.',
    sent: '<server-1>, <server-2> and <server-1>.',
  },
  { line: 'address=[2001:db8::7]:99 host=[::1]', sent: 'address=[<ip-1>]:99 host=[<ip-2>]' },
  { line: 'from fe80::1%eth0, ::1 and 192.0.2.7:80', sent: 'from <ip-1>, <ip-2> and <ip-3>:80' },
  // Who somebody is
  {
    line: "EACCES: permission denied, copyfile '/media/Ada's stick/a (b).txt' -> '/home/Ada B/x'",
    sent: "EACCES: permission denied, copyfile '<path>'",
  },
  {
    line: "ENOENT: no such file, open '/home/Ada B/.config/Brondal 2/settings/a.json'",
    sent: "ENOENT: no such file, open '<data>/settings/a.json'",
  },
  {
    line: 'at load (file:///media/ada/brondal2/resources/app/x.ts:7:2)',
    sent: 'at load (file://<program>/resources/app/x.ts:7:2)',
  },
  { line: 'at activate (file:///home/ada/My%20game/main.js:3:9)', sent: 'at activate (<path>' },
  { line: "import 'file:///C:/Users/Ada/x.ts' failed", sent: "import '<path>' failed" },
  { line: 'path: "D:\\\\My diary\\\\x", code: 7', sent: 'path: "<path>", code: 7' },
  { line: 'no theme in \\\\adas-pc\\My diary', sent: 'no theme in <path>' },
  { line: 'unpacked ~/My diary.zip', sent: 'unpacked <path>' },
  {
    line: '[native-voice] playback -> ma-pulse-out:bluez_output.00_1B_66_AA_BB_01.1 (Ada’s headset (2)) [system default]',
    sent: '[native-voice] playback -> ma-pulse-out:bluez_output.<device-1> [system default]',
  },
  {
    line: '[native-voice] capture -> wasapi-in:{0.1}.{ab} (Mic (Ada’s)) — requested ma-pulse-in:x is not available',
    sent: '[native-voice] capture -> wasapi-in:<device-1> — requested ma-pulse-in:<device-2> is not available',
  },
  {
    line: '[native-voice] remapped input device Ada’s Mic → coreaudio-in:00-1B-66-AA-BB-01:input (Ada’s Mic)',
    sent: '[native-voice] remapped input device <device-1> → coreaudio-in:<device-2>',
  },
  {
    line: '[native-voice] configured output device not in list — falling back to default  Ada’s ears / Ada',
    sent: '[native-voice] configured output device not in list — falling back to default <device-1>',
  },
  {
    line: '[voice] keeping preferred input "Ada’s" (native opened ma-alsa-in:hw:0,0) — will not persist fallback',
    sent: '[voice] keeping preferred input "<device-1>" (native opened ma-alsa-in:<device-2>) — will not persist fallback',
  },
  { line: 'no answer from 00:1B:66:AA:BB:01', sent: 'no answer from <device-1>' },
  // What opens doors
  {
    line: 'password="my secret" cpw= serverPassword=a&b',
    sent: 'password=<removed> cpw=<removed> serverPassword=<removed>&b',
  },
  {
    line: "{ password: 'my \\'secret', privilege_key=a,",
    sent: '{ password=<removed>, privilege_key=<removed>,',
  },
  { line: 'login  hwid=12ab, token=x', sent: 'login, token=<removed>' },
  // What only looks like it
  { line: 'ConnectTarget.parse client-1.log 20:15:16.123 2.10.3', sent: undefined },
  { line: 'audio/opus 48000/2, Accept: */* and Ada / Bert', sent: undefined },
  { line: 'client-2031-05-04_20-15-16-1234.log, capture device missing', sent: undefined },
  { line: 'runtime v24.1.0 (V8 13.6.233.17-node.50), linux x64', sent: undefined },
])('of "$line", "$sent" is sent', ({ line, sent = line }) => {
  // A case without `sent` expects its line back unchanged. The head has to survive too, although
  // its time of day has colons like an IPv6 address.
  expect(redactLogs([`${START} ${line}`], OWN)).toEqual([`${START} ${sent}`])
})

test('a server has one name in all logs of a report, also where nothing tells that it is one', () => {
  // Only the second log tells that `voice` and the address are servers, so the first can be
  // completed only after both were read. `[voice]` stays, as it belongs to the head of the record,
  // and so does `<server-0>`, which already looks like a token.
  const logs = [
    `${START} [voice] voice: connected\n${START} [x] 192.0.2.7 <server-0>`,
    `${START} connect target voice:1\n${START} (input=192.0.2.7)`,
  ]
  // Both folders are roots and therefore get no pattern. With one, the start of every path would
  // pass for the program's own.
  expect(redactLogs(logs, { program: '/', data: 'C:\\\\' })).toEqual([
    `${START} [voice] <server-1>: connected\n${START} [x] <server-2> <server-0>`,
    `${START} connect target <server-1>:1\n${START} (input=<server-2>)`,
  ])
})

test('what names files, the installation or bad servers goes with all of its lines', () => {
  // The second line of the upload has no head and goes with the record above it.
  const removed = [
    '[ft] upload\n    { name: "x" }',
    'hwid fingerprint 12ab',
    '[voip-blacklist] a -> b',
    '[plugin:x] Hi',
  ]
  // The blacklist record without an arrow stays, and `more` stays with its own record.
  const log = [...removed, '[voip-blacklist] 2 entries', 'and\n    more'].map((text) => `${START} ${text}`)
  expect(redactLogs([log.join('\n')], OWN)).toEqual([log.slice(removed.length).join('\n')])
})

// Each part begins something that a rule looks for and mostly leaves it unfinished. A pattern that
// searched to the end of the line from every such place would need time that grows with the square
// of the length.
test.each([
  'a.',
  ' ',
  ':',
  '(input=',
  'input="',
  'password="',
  'a://',
  'c:\\',
  "'/a ",
  '\\',
  '~',
  "host:'",
  'DNS ',
  'wasapi-in:a (',
  ' input device ',
])('a long line of "%s" holds nobody up', (part) => {
  // `repeat` drops the fraction, so parts of seven or thirteen characters work as well.
  const line = part.repeat(40_000 / part.length)
  const before = process.threadCpuUsage()
  redactLogs([line], OWN)
  // Microseconds of this thread's own computing, so two seconds at most. Waiting for a busy
  // machine does not count.
  expect(process.threadCpuUsage(before).user).toBeLessThan(2_000_000)
})

test('of a long log the end is sent, in whole lines', () => {
  // Exactly at the limit, nothing is cut and no marker is added.
  const whole = 'x'.repeat(MAX_LOG_BYTES)
  expect(keepLogTail(whole).toString()).toBe(whole)
  // Fifty letters of two bytes make 100 bytes, and 101 with the line break. Repeated 104,857
  // times, that is 10,590,557 bytes, just above the limit of 10,485,760.
  const line = 'é'.repeat(50)
  const tail = keepLogTail(`${line}\n`.repeat(MAX_LOG_BYTES / 100))
  expect(tail.length).toBeLessThanOrEqual(MAX_LOG_BYTES)
  // The cut may fall inside a line or even a letter, so the rest up to the next line break is
  // dropped and the marker is followed by a whole line.
  expect(tail.toString().split('\n', 2)).toEqual([
    '[log shortened: only the end of this session is included]',
    line,
  ])
})
