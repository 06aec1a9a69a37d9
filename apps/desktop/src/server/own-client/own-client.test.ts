/*
 * Checks what a session remembers and sends about its own client: away status, nickname, flags and
 * the snapshot for plugins. The tests set `model.state` by hand to play a lost or restored
 * connection, and compare the exact command lines that went out. Two functions for editing other
 * clients are tested along with them, since they share the way values are written into a command.
 */
import { expect, test } from 'vitest'
import { editClientDescription, setClientTalker } from '../moderation/client-edit.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { reapplyAwayStatus, setAway } from './away.ts'
import {
  getOwnClientSnapshot,
  requestTalkPower,
  setOwnChannelCommander,
  setOwnNickname,
} from './own-client.ts'

test('who is away stays so with the last message, on the next connection too', async () => {
  // Every command is refused here, so whatever the model holds afterwards does not depend on the
  // server's consent.
  const { session, model, lines, sounds, addClients } = openServerOperations(() => refusal(524, 'flooding'))
  addClients({ clid: '1' })
  await setAway(session, true, 'Tea time')
  // No message is given, so the second line below repeats "Tea time".
  await setAway(session, true)
  expect(model.clientMap.get(1)).toMatchObject({ away: true, awayMessage: 'Tea time' })
  model.state = 'reconnecting'
  // "Lunch" is stored but not sent, which is why there are still two lines below.
  await setAway(session, true, 'Lunch')
  expect(lines).toEqual(Array(2).fill('clientupdate client_away=1 client_away_message=Tea\\stime'))

  model.state = 'connected'
  reapplyAwayStatus(session)
  await setAway(session, false, 'ignored')
  // Nobody is away any more, so this sends nothing. The two lines below come from the first
  // `reapplyAwayStatus` and from coming back.
  reapplyAwayStatus(session)
  expect(lines.slice(2)).toEqual([
    'clientupdate client_away=1 client_away_message=Lunch',
    'clientupdate client_away=0 client_away_message=',
  ])
  expect([model.away, model.awayMessage]).toEqual([false, ''])
  // Three calls set away to true, and one more came from reapplying, but the sound belongs to the
  // change from present to away.
  expect(sounds).toEqual(['away_activated'])
})

test('a refused nickname changes nothing', async () => {
  const { session, model, log, addClients } = openServerOperations((line) =>
    line.includes('Bob') ? refusal(513, 'nickname is already in use') : [],
  )
  addClients({ clid: '1', client_nickname: 'Ada' })
  // The command is awaited before the model is touched, so the refusal leaves "Ada" in place and
  // writes no log entry.
  await expect(setOwnNickname(session, 'Bob')).rejects.toThrow('already in use')
  expect(model.clientMap.get(1)?.nickname).toBe('Ada')
  await setOwnNickname(session, 'Eve')
  expect(model.clientMap.get(1)?.nickname).toBe('Eve')
  expect(log).toEqual(['Nickname geändert zu „Eve“'])
})

test('flags and descriptions go out as the server reads them', async () => {
  const { session, model, lines, sent, addClients } = openServerOperations()
  addClients({ clid: '5' })
  // The description at the end is looked for in the info of the selected node, so client 5 has to
  // be selected.
  model.selectedNodeId = 'u-5'
  await setOwnChannelCommander(session, true)
  await requestTalkPower(session, ' please ')
  // Withdrawing drops the message, even though one is given: the third line has no
  // `client_talk_request_msg`.
  await requestTalkPower(session, 'please', false)
  await setClientTalker(session, 5, false)
  await editClientDescription(session, 5, 'Host')
  expect(lines).toEqual([
    'clientupdate client_is_channel_commander=1',
    'clientupdate client_talk_request=1 client_talk_request_msg=please',
    'clientupdate client_talk_request=0',
    'clientedit clid=5 client_is_talker=0',
    'clientedit clid=5 client_description=Host',
  ])
  expect(sent('connection.userInfoChanged').at(-1)).toMatchObject({ id: 'u-5', description: 'Host' })
  model.state = 'disconnected'
  await expect(setClientTalker(session, 5, true)).rejects.toThrow('Nicht mit einem Server verbunden')
})

test('plugins see the own client while it is connected', () => {
  const { session, model, addClients } = openServerOperations()
  addClients({ clid: '1', client_nickname: 'Me' })
  expect(getOwnClientSnapshot(session)).toEqual({ clid: 1, channelId: null, nickname: 'Me' })
  model.ownChannelId = 7n
  expect(getOwnClientSnapshot(session)).toEqual({ clid: 1, channelId: 7n, nickname: 'Me' })
  // The model still holds client 1 and channel 7. The state alone turns the snapshot into nulls.
  model.state = 'reconnecting'
  expect(getOwnClientSnapshot(session)).toEqual({ clid: null, channelId: null, nickname: null })
})
