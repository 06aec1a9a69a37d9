import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { TestAnswer } from '../../session/testing.ts'
import { openServerOperations } from '../testing.ts'
import {
  broadcastSideInfoAfterChannelChange,
  broadcastUserInfoIfSelected,
  getChannelInfo,
  getUserInfo,
  refreshChannelInfo,
} from './side-panel.ts'

const NOW = new Date('2026-01-02T00:00:00Z')
beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

function openChannels(answer?: TestAnswer) {
  const opened = openServerOperations(answer)
  opened.addChannels(
    { cid: '7', channel_order: '0', channel_name: 'Lounge', channel_description: 'Old' },
    { cid: '8', channel_order: '7', channel_name: 'Garden' },
  )
  return opened
}

test.each<{ row: NotifyRow; shown: object }>([
  {
    row: {},
    shown: { codec: 'Opus Voice (Qualität 6)', properties: [], maxClients: 'unlimited', moderated: false },
  },
  {
    row: {
      channel_codec: '7',
      channel_flag_default: ' Yes ',
      channel_flag_permanent: '1',
      channel_flag_password: 'on',
      channel_codec_is_unencrypted: '0',
      channel_maxclients: '5',
    },
    shown: {
      codec: 'Codec 7 (Qualität 6)',
      properties: ['Standard', 'Permanent', 'Verschlüsselt'],
      maxClients: 'unlimited',
    },
  },
  {
    row: {
      channel_codec: '5',
      channel_codec_quality: '10',
      channel_flag_permanent: '0',
      channel_flag_password: '1',
      channel_codec_is_unencrypted: '1',
      channel_needed_talk_power: '5',
      channel_flag_maxclients_unlimited: '0',
      channel_maxclients: '5',
    },
    shown: {
      codec: 'Opus Music (Qualität 10)',
      properties: ['Temporär', 'Passwort', 'Unverschlüsselt'],
      maxClients: 5,
      moderated: true,
    },
  },
  { row: { channel_name: '[cspacer0]Welcome' }, shown: { name: 'Welcome' } },
  { row: { channel_name: '[*spacer1]' }, shown: { name: '[*spacer1]' } },
])('a channel with $row shows $shown', ({ row, shown }) => {
  const { session, service, addClients } = openChannels()
  service.captureChannelListEntry({ cid: '7', ...row })
  addClients({ clid: '1', ctid: '7' }, { clid: '5', ctid: '7' }, { clid: '6', ctid: '8' })
  const info = getChannelInfo(session, 'ch-7')!
  expect(info).toMatchObject({ ...shown, id: 'ch-7', currentClients: 2 })
  expect(getUserInfo(session, 'u-5')?.channelName).toBe(info.name)
  expect([getChannelInfo(session, 'ch-9'), getChannelInfo(session, 'u-7')]).toEqual([null, null])
})

test('a refresh keeps what happened to the channel meanwhile', async () => {
  const { session, hear, model, sent } = openChannels((line) => {
    if (line.startsWith('channelinfo')) {
      hear('notifychannelmoved', { cid: '7', cpid: '8', order: '0' })
      return [{ cid: '7', channel_order: '0', cpid: '0', channel_topic: 'Tea', channel_description: '' }]
    }
    hear('notifychanneledited', { cid: '7', channel_name: 'Bar' })
    hear('notifychanneldescription', { cid: '8', channel_description: 'Not this' })
    hear('notifychanneldescription', { cid: '7', channel_description: 'New' })
    return []
  })
  model.selectedNodeId = 'ch-7'
  const shown = { name: 'Bar', topic: 'Tea', description: 'New' }
  expect(await refreshChannelInfo(session, 'ch-7')).toMatchObject(shown)
  expect(model.channelMap.get(7n)).toMatchObject({ parentID: 8n, order: 0n })
  expect(sent('connection.channelInfoChanged').at(-1)).toMatchObject(shown)
})

test.each(['the channel', 'the connection'])(
  'a refresh brings nothing back when %s is gone',
  async (gone) => {
    const { session, hear } = openChannels(() => {
      if (gone === 'the channel') hear('notifychanneldeleted', { cid: '7' })
      else session.model.client = null
      return [{ cid: '7', channel_topic: 'Tea', channel_description: 'New' }]
    })
    await refreshChannelInfo(session, 'ch-7')
    expect(session.model.channelMap.get(7n)?.raw.channel_topic).toBeUndefined()
    expect(session.model.channelMap.has(7n)).toBe(gone === 'the connection')
  },
)

test.each<{ answers: string; told: string | undefined; becomes: string; withinMs: number }>([
  { answers: 'an empty description', told: '', becomes: '', withinMs: 0 },
  { answers: 'nothing, but tells it a moment later', told: undefined, becomes: 'Late', withinMs: 240 },
])('a server that answers with $answers', async ({ told, becomes, withinMs }) => {
  const { session, service } = openChannels((line) =>
    told === undefined || line.startsWith('channelinfo') ? [] : [{ cid: '8', channel_description: told }],
  )
  setTimeout(() => service.captureChannelListEntry({ cid: '8', channel_description: 'Late' }), 200)
  const refreshed = refreshChannelInfo(session, 'ch-8')
  await vi.advanceTimersByTimeAsync(withinMs)
  expect(await refreshed).toMatchObject({ description: becomes })
})

const DAY_AGO = String(NOW.getTime() / 1_000 - 86_400)
test.each<{ row: NotifyRow; shown: object }>([
  {
    row: { client_servergroups: '6,9', client_channel_group_id: '8' },
    shown: {
      ping: null,
      version: 'Unbekannt',
      country: 'Unbekannt',
      onlineSince: 'Unbekannt',
      serverGroups: ['Admins', '9'],
      channelGroup: '8',
      forumAccount: undefined,
      databaseId: undefined,
    },
  },
  {
    row: { client_lastconnected: DAY_AGO, client_ping: '0.25', client_channel_group_id: '5' },
    shown: {
      onlineSince: '1 Tag 0 Stunden 0 Minuten 0 Sekunden',
      lastConnectedAt: Number(DAY_AGO),
      ping: 250,
      channelGroup: 'Guests',
    },
  },
  {
    row: { client_lastconnected: '9999999999', connection_ping: '-3', client_duderav_id: '12' },
    shown: { onlineSince: 'Unbekannt', ping: null, forumAccount: 'Brondal Forum #12' },
  },
  {
    row: {
      client_duderav_id: '12',
      client_duderav_name: 'ada',
      client_duderav_flags: '6',
      client_badges: 'brd=3:Early_Bird:svg',
    },
    shown: { forumAccount: 'ada (Stuff) (Premium)', badges: [{ id: 3, name: 'Early Bird' }] },
  },
])('a client with $row shows $shown', ({ row, shown }) => {
  const { session, service, model, sent, addClients } = openChannels()
  const group = { iconId: 0, sortId: 0, nameMode: 0, type: 1, savedb: true }
  model.serverGroups.set(6, { name: 'Admins', ...group })
  model.channelGroups.set(5, { name: 'Guests', ...group })
  model.selectedNodeId = 'u-5'
  addClients({ clid: '5', ctid: '7', client_nickname: 'Ada' }, { clid: '1' })
  service.captureClientProperties({ clid: '5', ...row })
  const info = { id: 'u-5', nickname: 'Ada', channelName: 'Lounge', isOwnClient: false, ...shown }
  expect(sent('connection.userInfoChanged').at(-1)).toMatchObject(info)
  expect(getUserInfo(session, 'u-1')).toMatchObject({ isOwnClient: true, forumAccount: undefined })
  expect(getUserInfo(session, 'u-9')).toBeNull()
})

test('the pages hear of the channel that they show, and of whoever is in it', () => {
  const { session, model, sent, addClients } = openChannels()
  addClients({ clid: '5', ctid: '7' })
  const tell = (selected: string | null) => {
    model.selectedNodeId = selected
    broadcastSideInfoAfterChannelChange(session, 7n)
    broadcastUserInfoIfSelected(session, 5)
  }
  for (const selected of [null, 'server-root', 'ch-8', 'u-6']) tell(selected)
  expect([...sent('connection.channelInfoChanged'), ...sent('connection.userInfoChanged')]).toEqual([])
  tell('ch-7')
  expect(sent('connection.channelInfoChanged')).toHaveLength(1)
  tell('u-5')
  expect(sent('connection.userInfoChanged')).toHaveLength(2)
})
