import { expect, test } from 'vitest'
import { whisperServerKey } from './server-key.ts'

test('a server is known by its unique id, else by its address', () => {
  const servers = [{ uniqueId: ' id ', address: 'a' }, { address: ' Voice.Example ' }, {}, null]
  expect(servers.map(whisperServerKey)).toEqual(['uid:id', 'addr:voice.example', '', ''])
})
