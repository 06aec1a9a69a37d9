/*
 * Checks the channel tree from its input to the finished nodes: placement, sorting, names, icons,
 * flags and limits. Small makers produce channels, people and groups with plain defaults, and each
 * test changes just what it is about. They all go through one build function whose scene has the
 * own client 1 in channel 1. The results are compared as a short outline where the shape matters,
 * and as single nodes found by id where their content does.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { newClientEntry } from '../clients/entry.ts'
import { emptyClientVisualState } from '../clients/visual-state.ts'
import type { ChannelEntry, ClientEntry, ClientVisualState, GroupEntry } from '../model/model.ts'
import { buildLegacyChannelTree } from './build.ts'
import type { TreeClient } from './client-view.ts'
import type { TreeScene } from './scene.ts'

/**
 * Gives a pair of id and entry, ready for the map of channels. The parent 0 means the top level.
 */
const channel = (id: number, parentID = 0, changes: Partial<ChannelEntry> = {}): [bigint, ChannelEntry] => [
  BigInt(id),
  {
    id: BigInt(id),
    parentID: BigInt(parentID),
    order: 0n,
    name: `C${id}`,
    description: '',
    password: false,
    neededTalkPower: 0,
    iconId: 0,
    raw: {},
    ...changes,
  },
]
/**
 * The changes go to the client's data, the marks to its visual state. Unless a test says
 * otherwise, the person is called P and their id.
 */
const person = (
  id: number,
  channelID: number,
  changes: Partial<ClientEntry> = {},
  marks: Partial<ClientVisualState> = {},
): TreeClient => ({
  client: { ...newClientEntry(id), channelID: BigInt(channelID), nickname: `P${id}`, ...changes },
  visual: { ...emptyClientVisualState(), ...marks },
})
const group = (name: string, changes: Partial<GroupEntry> = {}): GroupEntry => ({
  name,
  iconId: 0,
  sortId: 0,
  nameMode: 0,
  type: 1,
  savedb: true,
  ...changes,
})

/**
 * The scene is spread last, so a test can replace any default, even the server's icon or the
 * groups.
 */
function build(
  channels: [bigint, ChannelEntry][],
  clients: TreeClient[] = [],
  scene: Partial<TreeScene> = {},
) {
  const server = { serverName: 'Home', serverUniqueId: 'home=', serverIconId: 0 }
  const own = { ownClientId: 1, ownChannelId: 1n, isDeafened: false }
  const groups = { serverGroups: new Map(), channelGroups: new Map() }
  return buildLegacyChannelTree(
    { ...server, ...own, ...groups, channels: new Map(channels), ...scene },
    clients,
  )
}

/**
 * Flattens the tree, so that a node can be found by its id at any depth.
 */
const all = (nodes: TreeNode[]): TreeNode[] => nodes.flatMap((node) => [node, ...all(node.children ?? [])])
const nodeOf = (tree: TreeNode[], id: string) => all(tree).find((node) => node.id === id)
/**
 * Names with their children in brackets: 'Home(C1(P1 C2))' is a channel C1 with the person P1 and
 * then the channel C2.
 */
const outline = ({ name, children }: TreeNode): string =>
  name + (children?.length ? `(${children.map(outline).join(' ')})` : '')

// P1 is in channel 1 every time, so the cases without that channel show nobody. In the circle, C2
// and C3 hang below each other and are not reached from the top. The second pass takes C2 first,
// as it comes first in the map, and puts C3 below it; C2 is not built again below C3.
test.each([
  { when: 'people stand before channels', channels: [channel(1), channel(2, 1)], shown: 'Home(C1(P1 C2))' },
  { when: 'a parent is unknown', channels: [channel(3, 9), channel(1)], shown: 'Home(C3 C1(P1))' },
  { when: 'a channel is its own parent', channels: [channel(3, 3)], shown: 'Home(C3)' },
  {
    when: 'parents stand in a circle',
    channels: [channel(2, 3), channel(3, 2), channel(1)],
    shown: 'Home(C1(P1) C2(C3))',
  },
  { when: 'no channel is known yet', channels: [], shown: 'Home' },
])('the tree when $when', ({ channels, shown }) => {
  expect(build(channels, [person(1, 1)]).map(outline)).toEqual([shown])
})

// The talk power decides first: zz has 5 and the others 0, so zz leads although its name would
// come last. Among equals the names are compared as people read them, which puts Änne beside anna
// and not behind zoe.
test('the strongest talkers come first, then the names as people read them', () => {
  const names = ['zoe', 'Änne', 'anna', 'ANNA']
  const clients = names.map((nickname, index) => person(index + 1, 1, { nickname }))
  const tree = build([channel(1)], [...clients, person(9, 1, { nickname: 'zz', talkPower: 5 })])
  expect(tree.map(outline)).toEqual(['Home(C1(zz anna ANNA Änne zoe))'])
})

test('nodes hold what the pages ask for', () => {
  // The parent 8 of the second channel is unknown. Its node still has to name 'ch-8' as parent.
  const channels = [
    channel(1, 0, { name: '[cspacer]Lobby', iconId: 7, neededTalkPower: 5, password: true }),
    channel(2, 8),
  ]
  // The spaces around the unique id and the country have to go, while the away message keeps its
  // own in the meta data and loses them in the name. The group 'x' is no number: it adds neither
  // name nor icon but stays in the list of groups.
  const anna: Partial<ClientEntry> = {
    nickname: 'Anna',
    uid: ' anna= ',
    country: 'DE ',
    serverGroups: ['7', 'x', '6'],
    channelGroupId: 8,
    iconId: 99,
    away: true,
    awayMessage: ' lunch ',
    talkRequest: true,
    talkRequestMessage: 'please',
  }
  const properties = { client_badges: 'brd=3:Early_Bird:svg' }
  const tree = build(channels, [{ ...person(1, 1, anna), properties }], {
    serverIconId: 500,
    serverGroups: new Map([
      [6, group('Admin', { nameMode: 1, iconId: 600, sortId: 1 })],
      [7, group('VIP', { nameMode: 2, iconId: 700, sortId: 2 })],
    ]),
    channelGroups: new Map([[8, group('Operator', { nameMode: 1, iconId: 800 })]]),
  })
  const icon = (iconId: number, title?: string) => ({
    iconId,
    serverUniqueId: 'home=',
    ...(title && { title }),
  })
  expect(tree[0]).toMatchObject({
    id: 'server-root',
    type: 'server',
    icon: 'server',
    parentId: null,
    meta: { remoteIcon: icon(500), trailingIcons: [icon(500)] },
  })
  // Compares the listed fields only. The channel is moderated because it needs a talk power of 5.
  expect(nodeOf(tree, 'ch-1')).toMatchObject({
    type: 'channel',
    name: 'Lobby',
    parentId: 'server-root',
    icon: undefined,
    flags: ['spacer', 'align-center', 'own-channel', 'password', 'moderated'],
    meta: {
      cid: '1',
      parent: '0',
      order: '0',
      rawName: '[cspacer]Lobby',
      displayName: 'Lobby',
      alignment: 'center',
      trailingIcons: [icon(7)],
    },
  })
  expect(nodeOf(tree, 'ch-2')).toMatchObject({ parentId: 'ch-8', icon: 'channel', flags: undefined })
  // Compares the whole node, so a field that is added to people's nodes has to be added here too.
  // The icons follow the sort ids, 600 before 700, although the client lists group 7 first. Anna
  // may not talk, with 0 of the 5 that the channel needs.
  expect(nodeOf(tree, 'u-1')).toEqual({
    id: 'u-1',
    type: 'user',
    icon: 'user',
    parentId: 'ch-1',
    name: '[Admin Operator] Anna [VIP] (lunch)',
    flags: ['self', 'talk-request', 'away'],
    meta: {
      clid: 1,
      uid: 'anna=',
      nickname: 'Anna',
      serverGroups: ['7', 'x', '6'],
      country: 'DE',
      talkPower: 0,
      neededTalkPower: 5,
      isSelf: true,
      canTalk: false,
      awayMessage: ' lunch ',
      talkRequestMessage: 'please',
      trailingIcons: [
        { url: expect.stringMatching(/badge-3.svg$/), title: 'Early Bird' },
        ...[icon(600, 'Admin'), icon(700, 'VIP'), icon(800, 'Operator'), icon(99)],
      ],
    },
  })
})

const moderated = { neededTalkPower: 10 }
// Only channel 1 is ever moderated; channel 2 is where somebody is elsewhere. The whispering lamp
// stays on in every case, the talking lamp depends on who can be heard.
test.each([
  { who: 'a person in the own channel', client: person(2, 1), lamps: ['talking', 'whispering'] },
  { who: 'a person elsewhere', client: person(2, 2), lamps: ['whispering'] },
  { who: 'the own client anywhere', client: person(1, 2), lamps: ['talking', 'whispering'] },
  { who: 'who must not talk', client: person(2, 1), moderated, lamps: ['whispering'] },
  {
    who: 'who may talk all the same',
    client: person(2, 1, { isTalker: true }),
    moderated,
    lamps: ['talking', 'whispering'],
  },
  { who: 'a music bot', client: person(2, 1, { type: 4 }), moderated, lamps: ['talking', 'whispering'] },
  {
    who: 'anybody while we are deafened',
    client: person(2, 1),
    scene: { isDeafened: true },
    lamps: ['whispering'],
  },
  { who: 'who hears nobody', client: person(2, 1, {}, { outputMuted: true }), lamps: ['whispering'] },
])('the lamps of $who', ({ client, moderated, scene, lamps }) => {
  // Both lamps are lit in the data, so whatever is missing in the result was held back by the
  // tree.
  const lit = { ...client, visual: { ...client.visual!, talking: true, whispering: true } }
  const tree = build([channel(1, 0, moderated), channel(2)], [lit], scene)
  const { flags = [] } = nodeOf(tree, `u-${client.client.id}`)!
  // Other flags, such as the one that marks the own client, are left out of the comparison.
  expect(flags.filter((flag) => ['talking', 'whispering'].includes(flag))).toEqual(lamps)
})

// Channel 2 holds two people, its family three. A limit counts as full once it is reached: 2 of 2
// is full, 2 of 3 is not, and for the family 3 of 3 is full, 3 of 4 is not. A flag that denies
// 'unlimited' without any number beside it reads as a limit of 0, so the channel is full.
test.each<{ limits: NotifyRow; parentLimit?: string; isFull: boolean }>([
  { limits: {}, isFull: false },
  { limits: { channel_maxclients: '2' }, isFull: true },
  { limits: { channel_maxclients: '3' }, isFull: false },
  { limits: { channel_maxclients: '-1' }, isFull: false },
  { limits: { channel_maxclients: '1', channel_flag_maxclients_unlimited: 'on' }, isFull: false },
  { limits: { channel_flag_maxclients_unlimited: '0' }, isFull: true },
  { limits: { channel_maxfamilyclients: '3' }, isFull: true },
  { limits: { channel_maxfamilyclients: '4' }, isFull: false },
  { limits: { channel_maxfamilyclients: '3', channel_flag_maxfamilyclients_unlimited: '1' }, isFull: false },
  { limits: { channel_flag_maxfamilyclients_inherited: '1' }, parentLimit: '3', isFull: true },
  { limits: { channel_flag_maxfamilyclients_inherited: '1' }, parentLimit: '4', isFull: false },
])(
  'two people and one below them fill a channel with $limits: $isFull',
  ({ limits, parentLimit, isFull }) => {
    const parent = channel(1, 0, { raw: parentLimit ? { channel_maxfamilyclients: parentLimit } : {} })
    // The ids start at 2 because 1 is the own client. That one's channel is 1, so channel 2 has no
    // flag but the one for being full.
    const clients = [person(2, 2), person(3, 2), person(4, 3)]
    const tree = build([parent, channel(2, 1, { raw: limits }), channel(3, 2)], clients)
    expect(nodeOf(tree, 'ch-2')?.flags ?? []).toEqual(isFull ? ['full'] : [])
  },
)
