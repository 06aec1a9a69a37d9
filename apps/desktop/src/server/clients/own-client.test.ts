/*
 * Checks what the user can change about the own client, and a few edits of others. A callback
 * plays the server, and the tests compare the sent lines with the model, the sounds and the log.
 * The main point is what holds after a refusal or without a connection: the away status stays, a
 * nickname does not change.
 */
import { expect, test } from 'vitest'
import { openServerOperations, refusal } from '../testing.ts'

test('who is away stays so with the last message, on the next connection too', async () => {
  // Every command is refused, and the away status must still hold in the model.
  const { service, model, lines, sounds, addClients } = openServerOperations(() => refusal(524, 'flooding'))
  addClients({ clid: '1' })
  await service.setAway(true, 'Tea time')
  // Without a message the last one stays, so the same line goes out twice. The away state doesn't
  // change, so there is no second sound.
  await service.setAway(true)
  expect(model.clientMap.get(1)).toMatchObject({ away: true, awayMessage: 'Tea time' })
  model.state = 'reconnecting'
  // Nothing is sent while reconnecting, but the new message is stored for later.
  await service.setAway(true, 'Lunch')
  expect(lines).toEqual(Array(2).fill('clientupdate client_away=1 client_away_message=Tea\\stime'))

  model.state = 'connected'
  // Now Lunch goes out for the first time. After the return below, a second call sends nothing,
  // since nobody is away any more.
  service.reapplyAwayStatus()
  // A message given on coming back is thrown away, and the stored one is cleared.
  await service.setAway(false, 'ignored')
  service.reapplyAwayStatus()
  expect(lines.slice(2)).toEqual([
    'clientupdate client_away=1 client_away_message=Lunch',
    'clientupdate client_away=0 client_away_message=',
  ])
  expect([service.isAway(), service.getAwayMessage()]).toEqual([false, ''])
  expect(sounds).toEqual(['away_activated', 'away_deactivated'])
})

test('a refused nickname changes nothing', async () => {
  const { service, model, log, addClients } = openServerOperations((line) =>
    line.includes('Bob') ? refusal(513, 'nickname is already in use') : [],
  )
  addClients({ clid: '1', client_nickname: 'Ada' })
  await expect(service.setOwnNickname('Bob')).rejects.toThrow('already in use')
  // The model is changed only after the server has agreed, so the refused Bob leaves Ada in place.
  expect(model.clientMap.get(1)?.nickname).toBe('Ada')
  await service.setOwnNickname('Eve')
  expect(model.clientMap.get(1)?.nickname).toBe('Eve')
  expect(log).toEqual(['Nickname geändert zu „Eve“'])
})

test('flags and descriptions go out as the server reads them', async () => {
  const { service, model, lines, sent, addClients } = openServerOperations()
  addClients({ clid: '5' })
  // With client 5 selected, a new description must also reach the info panel, which the last sent
  // event shows.
  model.selectedNodeId = 'u-5'
  await service.setOwnChannelCommander(true)
  await service.requestTalkPower(' please ')
  // Withdrawing leaves the message out even though one was given.
  await service.requestTalkPower('please', false)
  await service.setClientTalker(5, false)
  await service.editClientDescription(5, 'Host')
  expect(lines).toEqual([
    'clientupdate client_is_channel_commander=1',
    'clientupdate client_talk_request=1 client_talk_request_msg=please',
    'clientupdate client_talk_request=0',
    'clientedit clid=5 client_is_talker=0',
    'clientedit clid=5 client_description=Host',
  ])
  expect(sent('connection.userInfoChanged').at(-1)).toMatchObject({ id: 'u-5', description: 'Host' })
  model.state = 'disconnected'
  await expect(service.setClientTalker(5, true)).rejects.toThrow('Nicht mit einem Server verbunden')
})
