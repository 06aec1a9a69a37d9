import { expect, test } from 'vitest'
import { openServerOperations } from '../testing.ts'
import { capturePrivateChatStatus, sendPrivateChatStatus } from './private-status.ts'

test('both sides of a private chat learn what the other does', async () => {
  const { session, model, lines, sent, addClients } = openServerOperations()
  addClients({ clid: '5', client_nickname: 'Ada', client_unique_identifier: 'a/+=' })
  await sendPrivateChatStatus(session, 'pm-uid-a%2F%2B%3D', 'composing')
  await sendPrivateChatStatus(session, 'pm-uid-nobody', 'composing')
  await sendPrivateChatStatus(session, 'pm-5', 'closed')
  expect(lines).toEqual(['clientchatcomposing clid=5', 'clientchatclosed clid=5'])

  capturePrivateChatStatus(session, 'composing', { clid: '5', clname: 'Old name' })
  capturePrivateChatStatus(session, 'closed', { clid: '6', cluid: 'eve=', clname: ' Eve ' })
  capturePrivateChatStatus(session, 'closed', { clid: '1' })
  capturePrivateChatStatus(session, 'closed', {})
  expect(sent('connection.privateChatStatusChanged')).toEqual([
    { clientId: 5, uniqueId: 'a/+=', nickname: 'Ada', status: 'composing' },
    { clientId: 6, uniqueId: 'eve=', nickname: 'Eve', status: 'closed' },
  ])
  model.state = 'reconnecting'
  await sendPrivateChatStatus(session, 'pm-5', 'closed')
  expect(lines).toHaveLength(2)
})
