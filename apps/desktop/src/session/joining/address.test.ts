import { expect, test } from 'vitest'
import { isLiteralIpHost, mustBeAddress, showableAddress } from './address.ts'

test.each([
  { address: ' Voice.example:9988', shown: ' Voice.example:9988' },
  { address: '[::1]:9988', shown: '[::1]:9988' },
  { address: 'ts3server://voice.example?port=9988&password=secret', shown: 'voice.example:9988' },
  { address: 'ts3server:voice.example?password=secret', shown: 'ts3server:voice.example' },
  { address: 'x://?password=secret', shown: 'x://' },
])('people may see "$address" as "$shown"', ({ address, shown }) => {
  expect(showableAddress(address)).toBe(shown)
})

test.each([
  { address: '  ', refusal: 'Serveradresse ist erforderlich.' },
  { address: '[ ]:9987', refusal: 'Serveradresse ist erforderlich.' },
  { address: 'ts3server:voice.example?password=secret', refusal: 'Das ist keine Serveradresse.' },
  { address: 'ada:secret@voice.example', refusal: 'Das ist keine Serveradresse.' },
  { address: 'voice.example:abc', refusal: 'Das ist keine Serveradresse.' },
  { address: ':9987', refusal: 'Das ist keine Serveradresse.' },
  { address: '2001:db8::5' },
  { address: '[fe80::1%eth0]:9988' },
  { address: 'ts3server://voice.example?password=secret' },
  { address: 'My server' },
])('"$address" is refused with: $refusal', ({ address, refusal }) => {
  const check = () => mustBeAddress(address)
  if (refusal) expect(check).toThrow(refusal)
  else expect(check).not.toThrow()
})

test('an address of digits or with colons needs no look-up', () => {
  expect(['10.0.0.5', '::1', 'voice.example', '1.2.3'].map(isLiteralIpHost)).toEqual([
    true,
    true,
    false,
    false,
  ])
})
