/*
 * Pins down, in two tables, which requests the schemas of this folder accept and which they
 * refuse. Each row names a situation, a schema and a request, and the two parametrised tests at
 * the end run every row through its schema. An accepted row must give exactly the expected output,
 * so defaults, dropped keys and conversions are covered too. A refused row must merely fail. To
 * cover a new rule, add a row, ideally one on each side of the limit.
 */
import { describe, expect, test } from 'vitest'
import type { z } from 'zod'
import {
  AddComplaintSchema,
  CreateTemporaryServerPasswordSchema,
  ServerLogQuerySchema,
} from './administration.ts'
import {
  CreateChannelRequestSchema,
  EditChannelRequestSchema,
  GetChannelEditDetailsRequestSchema,
} from './channel-edit.ts'
import { DeleteChannelChatMessageSchema, SendChatMessageSchema, SendPrivateChatStatusSchema } from './chat.ts'
import {
  BanClientRequestSchema,
  KickClientRequestSchema,
  MoveClientsRequestSchema,
} from './client-actions.ts'
import {
  ConnectRequestSchema,
  QuitMessageSchema,
  SendPokeRequestSchema,
  SetOwnNicknameRequestSchema,
} from './connection.ts'
import {
  CreateChannelFolderRequestSchema,
  DeleteChannelFileRequestSchema,
  ResolveServerIconRequestSchema,
} from './files-icons.ts'
import { CreatePrivilegeKeyRequestSchema, ListClientDbRequestSchema } from './keys-bans-clients.ts'
import {
  BotEditSettingsRequestSchema,
  BotSetPermissionRequestSchema,
  BotVolumeSchema,
  CreateQueryRequestSchema,
} from './music-bots.ts'
import {
  CreatePermissionGroupSchema,
  ListPermissionGroupsRequestSchema,
  PermissionSubjectSchema,
} from './permissions.ts'
import { EditServerRequestSchema } from './server-properties.ts'

/**
 * `when` completes the test's title. `served` is the expected output and is left out when the
 * request should come back unchanged; the refusal test does not read it. `request` is unknown
 * because many rows hold input that the schema's own type would not allow, such as an icon id of
 * 'x'.
 */
type Case = { when: string; schema: z.ZodType; request: unknown; served?: unknown }

/**
 * Rows without `served` also prove that the schema adds nothing: an edit of one power must not
 * come back with defaults for the other settings. The nickname row counts UTF-16 units, in which
 * the emoji takes two: 28 + 2 = 30 just fits. The icon rows follow the unsigned conversion, where
 * -1 becomes 4294967295 and 'x' becomes 0. In the server edit, the port is dropped without failing
 * the request. Two rows send a bare string, which the schema turns into an object with its
 * defaults filled in.
 */
const accepted: Case[] = [
  {
    when: 'a poke has no message',
    schema: SendPokeRequestSchema,
    request: { clientId: 7 },
    served: { clientId: 7, message: '' },
  },
  {
    when: 'an emoji fills the nickname to its limit',
    schema: SetOwnNicknameRequestSchema,
    request: { nickname: `${'a'.repeat(28)}🎧` },
  },
  {
    when: 'a ban names no duration',
    schema: BanClientRequestSchema,
    request: { clientId: 7 },
    served: { clientId: 7, reason: '', durationSeconds: 0 },
  },
  {
    when: 'an edit changes one power only',
    schema: EditChannelRequestSchema,
    request: { channelId: 'ch-1', neededPowers: { join: 50 } },
  },
  {
    when: 'an edit takes the password away',
    schema: EditChannelRequestSchema,
    request: { channelId: 'ch-1', password: '' },
  },
  {
    when: 'a channel inherits its family limit',
    schema: CreateChannelRequestSchema,
    request: { name: 'Lobby', maxFamilyClients: 'inherited' },
  },
  {
    when: 'channel details are asked for by the bare id',
    schema: GetChannelEditDetailsRequestSchema,
    request: 'ch-1',
    served: { channelId: 'ch-1', refresh: true },
  },
  {
    when: 'a server edit names a property that nobody may change',
    schema: EditServerRequestSchema,
    request: { virtualserver_port: 1, virtualserver_name: 'Home' },
    served: { virtualserver_name: 'Home' },
  },
  {
    when: 'the server log is asked for without more',
    schema: ServerLogQuerySchema,
    request: {},
    served: { lines: 100, instance: false },
  },
  {
    when: 'a file stands in the top folder',
    schema: DeleteChannelFileRequestSchema,
    request: { channelId: 'ch-1', name: 'a' },
    served: { channelId: 'ch-1', path: '/', name: 'a' },
  },
  {
    when: 'an icon id comes as a signed number',
    schema: ResolveServerIconRequestSchema,
    request: { iconId: -1 },
    served: { iconId: 4294967295, serverUniqueId: '' },
  },
  {
    when: 'an icon id is no number',
    schema: ResolveServerIconRequestSchema,
    request: { iconId: 'x' },
    served: { iconId: 0, serverUniqueId: '' },
  },
  {
    when: 'one bot setting changes',
    schema: BotEditSettingsRequestSchema,
    request: { botId: 'u-5', deletePlayed: true },
  },
  {
    when: 'a bot permission is removed',
    schema: BotSetPermissionRequestSchema,
    request: { botId: 'u-5', permission: 'i_x', value: null },
  },
  {
    when: 'a volume lies between two whole numbers',
    schema: BotVolumeSchema,
    request: { botId: 'u-5', volume: 150.5 },
  },
  {
    when: 'a message is one blank',
    schema: SendChatMessageSchema,
    request: { channelId: 'server-root', text: ' ' },
  },
  {
    when: 'groups are asked for by the bare target',
    schema: ListPermissionGroupsRequestSchema,
    request: 'server',
    served: { target: 'server', live: false },
  },
  {
    when: 'a new group names no type',
    schema: CreatePermissionGroupSchema,
    request: { target: 'server', name: 'Guests' },
    served: { target: 'server', name: 'Guests', type: 1 },
  },
]

/**
 * Several rows sit one step past a limit: 256 characters for the quit message, 129 for a folder
 * name, 201 for a page of clients, and 29 + 2 = 31 units for the nickname with the emoji. Others
 * mirror an accepted row. An edit may empty the password but not the name, 'inherited' suits
 * `maxFamilyClients` but not `maxClients`, and a bot permission may be null to remove it but may
 * not be missing. The null quit message shows that a default stands in for undefined only.
 */
const refused: Case[] = [
  { when: 'the address is empty', schema: ConnectRequestSchema, request: { address: '', nickname: 'Ada' } },
  { when: 'a default meets null instead of nothing', schema: QuitMessageSchema, request: { message: null } },
  {
    when: 'the quit message is one character too long',
    schema: QuitMessageSchema,
    request: { message: 'a'.repeat(256) },
  },
  {
    when: 'an emoji takes the nickname over its limit',
    schema: SetOwnNicknameRequestSchema,
    request: { nickname: `${'a'.repeat(29)}🎧` },
  },
  { when: 'a client id has a fraction', schema: SendPokeRequestSchema, request: { clientId: 1.5 } },
  { when: 'a client id is NaN', schema: SendPokeRequestSchema, request: { clientId: Number.NaN } },
  {
    when: 'a kick is neither from channel nor server',
    schema: KickClientRequestSchema,
    request: { clientId: 7, reasonId: 3 },
  },
  {
    when: 'a ban would end before it begins',
    schema: BanClientRequestSchema,
    request: { clientId: 7, durationSeconds: -1 },
  },
  {
    when: 'nobody is to be moved',
    schema: MoveClientsRequestSchema,
    request: { clientIds: [], channelId: 'ch-1' },
  },
  {
    when: 'an edit takes the name away',
    schema: EditChannelRequestSchema,
    request: { channelId: 'ch-1', name: '' },
  },
  {
    when: 'a channel inherits its own limit',
    schema: CreateChannelRequestSchema,
    request: { name: 'Lobby', maxClients: 'inherited' },
  },
  {
    when: 'a complaint says nothing',
    schema: AddComplaintSchema,
    request: { targetDatabaseId: 2, message: '' },
  },
  {
    when: 'a temporary password is valid for no time',
    schema: CreateTemporaryServerPasswordSchema,
    request: { password: 'a', durationSeconds: 0 },
  },
  {
    when: 'a key gives an unknown kind of group',
    schema: CreatePrivilegeKeyRequestSchema,
    request: { type: 2, groupId: 6 },
  },
  { when: 'a page of clients is too long', schema: ListClientDbRequestSchema, request: { duration: 201 } },
  {
    when: 'a folder name is too long',
    schema: CreateChannelFolderRequestSchema,
    request: { channelId: 'ch-1', name: 'a'.repeat(129) },
  },
  { when: 'a query name is too short', schema: CreateQueryRequestSchema, request: { username: 'ab' } },
  {
    when: 'a bot permission has no value',
    schema: BotSetPermissionRequestSchema,
    request: { botId: 'u-5', permission: 'i_x' },
  },
  {
    when: 'a message is deleted outside a channel',
    schema: DeleteChannelChatMessageSchema,
    request: { channelId: 'ch-12a', timestamp: 1 },
  },
  {
    when: 'typing is reported to a channel',
    schema: SendPrivateChatStatusSchema,
    request: { channelId: 'ch-1', status: 'composing' },
  },
  {
    when: 'a client in a channel lacks the channel',
    schema: PermissionSubjectSchema,
    request: { kind: 'client-channel', clientDatabaseId: 2 },
  },
  { when: 'groups of clients are asked for', schema: ListPermissionGroupsRequestSchema, request: 'client' },
]

// `served = request` takes effect when a row leaves `served` out, so such a row expects its own
// request back. `parse` throws when a schema refuses, which fails the test with the schema's
// issues. `toStrictEqual` tells a missing key from one set to undefined, so a schema that began to
// add an undefined field would fail here, where `toEqual` would let it pass.
describe('a request', () => {
  test.each(accepted)('is served when $when', ({ schema, request, served = request }) => {
    expect(schema.parse(request)).toStrictEqual(served)
  })

  // `safeParse` reports a refusal instead of throwing. Only the failure is checked, not which
  // field caused it, so a row should be wrong in a single point. The ban row, for example, keeps a
  // valid `clientId` of 7 beside the duration of -1; with a second mistake it would still pass
  // after the duration rule was lost.
  test.each(refused)('is refused when $when', ({ schema, request }) => {
    expect(schema.safeParse(request).success).toBe(false)
  })
})
