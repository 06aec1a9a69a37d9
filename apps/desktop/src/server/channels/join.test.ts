import { expect, test, vi } from 'vitest'
import { Failure } from '../../i18n/failure.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import type { LastConnectParams } from '../../session/model/model.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { joinChannel } from './join.ts'

function openSession(answer?: () => Error) {
  const opened = openServerOperations(() => answer?.() ?? [])
  opened.addChannels({ cid: '7', channel_name: 'Lounge' })
  opened.addClients({ clid: '1', ctid: '3' })
  opened.model.lastConnectParams = {} as LastConnectParams
  return opened
}

test('a join asks for the channel and remembers its password', async () => {
  const { session, model, lines, log } = openSession()
  expect(await joinChannel(session, 'ch-7', 'secret')).toBe('ch-7')
  expect(lines).toEqual([`clientmove clid=1 cid=7 cpw=${hashPassword('secret').replaceAll('/', '\\/')}`])
  expect(model.lastConnectParams?.channelPasswords).toEqual(new Map([[7n, 'secret']]))
  expect(log).toEqual(['Wechsle in Lounge …', 'Lounge betreten'])

  await joinChannel(session, 'ch-7', '')
  expect(lines.at(-1)).toBe('clientmove clid=1 cid=7')
})

test.each([
  { error: refusal(781, 'invalid password'), says: 'Channel-Passwort ist falsch', timeouts: 0 },
  { error: refusal(777, ''), says: 'Maximale Client-Anzahl im Channel erreicht', timeouts: 0 },
  { error: new Failure('commandError.timeout', { command: 'clientmove' }), says: 'clientmove', timeouts: 1 },
])('a join that ends with "$error.message" changes nothing', async ({ error, says, timeouts }) => {
  const { session, service, model, log } = openSession(() => error)
  const noted = vi.spyOn(service, 'noteControlCommandTimeout').mockReturnValue()
  const quietUntil = vi.spyOn(service, 'setSelfChannelSwitchUntil')
  await expect(joinChannel(session, 'ch-7', 'secret')).rejects.toThrow(says)
  expect(noted).toHaveBeenCalledTimes(timeouts)
  expect(quietUntil).toHaveBeenLastCalledWith(0)
  expect(model.lastConnectParams).toEqual({})
  expect(log).toEqual(['Wechsle in Lounge …'])
})

test('only a channel of this server can be joined, and only with a connection', async () => {
  const { session, model } = openSession()
  await expect(joinChannel(session, 'ch-8')).rejects.toThrow('Diesen Channel gibt es nicht mehr')
  model.state = 'reconnecting'
  await expect(joinChannel(session, 'ch-7')).rejects.toThrow('Nicht mit einem Server verbunden')
})
