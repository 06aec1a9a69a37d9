// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { client, connectToBoth, line } from '../testing/two-servers.ts'
import { getContact } from './contacts.ts'

// Contacts are kept in localStorage, so a block from one test would otherwise reach the next.
beforeEach(() => localStorage.clear())

test('somebody who is blocked is neither heard nor read', async () => {
  const { state, emit } = await connectToBoth()
  const connectionId = 'tab-2'
  const eve = client(5, 'Eve')
  const poke = { invokerId: 5, invokerName: 'Eve', message: 'hey', serverName: 'Two', timestamp: 1 }
  // The same action blocks and unblocks: this first call blocks Eve, the second one further down
  // lifts it.
  await state().handleContextAction('user.block', eve)
  expect([getContact('uid-Eve')?.status, state().clientAudio[5]?.muted]).toEqual(['blocked', true])
  emit('chat.messageAdded', line({ connectionId, channelId: 'pm-5', author: 'Eve', targetMode: 1 }))
  emit('connection.pokeReceived', { ...poke, connectionId })
  // Neither the message nor the poke has left a trace: no tab for the private chat, no poke noted.
  expect(state()).toMatchObject({ chatTabs: ['server-root'], receivedPokes: [] })

  await state().handleContextAction('user.block', eve)
  emit('connection.pokeReceived', { ...poke, connectionId })
  await vi.waitFor(() => expect(state().receivedPokes).toHaveLength(1))
  expect(state().clientAudio[5]?.muted).toBe(false)
})
