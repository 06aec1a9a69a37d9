import { expect, test } from 'vitest'
import {
  connectionHostKey,
  connectionLogHost,
  connectionLogTarget,
  joinHostPort,
  normalizeAddress,
  splitHostPort,
} from './host-port.ts'

test.each([
  { address: ' voice.example.org : 9988 ', host: 'voice.example.org', port: 9988 },
  { address: 'voice.example.org:', host: 'voice.example.org', port: undefined },
  { address: 'voice.example.org:abc', host: 'voice.example.org:abc', port: undefined },
  { address: ' 2001:db8::5 ', host: '2001:db8::5', port: undefined },
  { address: '::1', host: '::1', port: undefined },
  { address: '::ffff:192.0.2.1', host: '::ffff:192.0.2.1', port: undefined },
  { address: 'fe80::1%eth0', host: 'fe80::1%eth0', port: undefined },
  { address: 'cafe:99', host: 'cafe', port: 99 },
  { address: '[2001:db8::1]', host: '2001:db8::1', port: undefined },
  { address: '[2001:db8::1]:9988', host: '2001:db8::1', port: 9988 },
  { address: '', host: '', port: undefined },
])('"$address" is the host "$host" and the port $port', ({ address, host, port }) => {
  expect(splitHostPort(address)).toEqual({ host, port })
})

test('an IPv6 host stays whole when it is written again', () => {
  expect(joinHostPort(splitHostPort('[2001:db8::1]:9988'))).toBe('[2001:db8::1]:9988')
})

test.each([
  { given: 'https://voice.example.org/join?port=9988', address: 'voice.example.org:9988' },
  { given: 'ts3server://10.0.0.5?port=9988&password=x', address: '10.0.0.5:9988' },
  { given: ' brondal ', address: 'brondal' },
  { given: 'a://', address: 'a://' },
])('$given leads to $address', ({ given, address }) => {
  expect(normalizeAddress(given)).toBe(address)
})

test.each([
  { server: '10.0.0.5', written: ['10.0.0.5', '10.0.0.5:9987', 'ts3server://10.0.0.5?port=9987'] },
  { server: '10.0.0.5:1234', written: [' TS3SERVER://10.0.0.5:1234 ', 'ts3server://10.0.0.5?port=1234'] },
  { server: '[2001:db8::9987]', written: ['2001:db8::9987', '[2001:DB8::9987]', '[2001:db8::9987]:9987'] },
  { server: '', written: ['', '  ', undefined] },
])('one server, "$server", has one key however it is written', ({ server, written }) => {
  expect(new Set(written.map(connectionHostKey))).toEqual(new Set([server]))
})

test('a log line names the server and nothing else of a connect URL', () => {
  const url = 'ts3server://[2001:db8::1]?password=secret'
  expect([connectionLogHost(url), connectionLogTarget(url)]).toEqual(['2001:db8::1', '[2001:db8::1]:9987'])
  expect(connectionLogTarget('ts3server://a b?password=secret')).not.toContain('secret')
  expect(['voice.example.org:5', 'brondal', ''].map(connectionLogTarget)).toEqual([
    'voice.example.org:5',
    'brondal:9987',
    '',
  ])
})
