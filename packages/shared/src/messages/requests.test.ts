/*
 * Feeds raw values to the request schemas in `IPC_CHANNELS` and pins down what they let through
 * and what they turn it into. Two tables drive one parametrised test each: `accepted` compares the
 * parsed result, `refused` only asks that parsing fails. No handler runs and nothing is changed
 * between cases, so their order does not matter. The last test does the same for a send operation,
 * whose schema lies under `payload` instead of `request`.
 */
import { expect, test } from 'vitest'
import { DEFAULT_VOICE_OPTIONS } from '../audio/voice-options.ts'
import { IPC_CHANNELS, type RequestChannel } from './index.ts'

/**
 * `when` completes the test's title. `to` is typed by the table, so a misspelt channel, or that of
 * an event, does not compile. `request` is unknown so that malformed values can be written without
 * a cast. `served` is left out when the value should come through unchanged, and in `refused`,
 * where no result exists. Writing `served: undefined` means the same as leaving it out, so a case
 * cannot expect undefined as the result of some other request.
 */
type Case = { when: string; to: RequestChannel; request: unknown; served?: unknown }

/**
 * A set of preferences without the newer fields, used by the last case of `accepted`. It is spread
 * into both the request and the expected result, so its values have to survive parsing as they
 * are. The case overrides `masterVolume` with 900 on both sides, which shows that this number is
 * neither clamped nor refused. A newer field added here, say `playbackBoost`, would no longer be
 * absent from the request, and the case would stop testing its default of 100.
 */
const audioPreferences = {
  inputDeviceId: 'default',
  outputDeviceId: 'default',
  inputDeviceName: '',
  outputDeviceName: '',
  captureBackend: 'wasapi',
  playbackBackend: 'wasapi',
  masterVolume: 70,
  microphoneVolume: 100,
  voiceActivation: false,
  pushToTalk: true,
  activationThreshold: 50,
}

/**
 * Cases without `served` also prove that nothing is added: an edit of one power must not come back
 * with other fields filled in. Some results are worked out. 28 letters and an emoji of two units
 * make 30, the nickname's limit. The icon id -1 is read as unsigned 32 bits, 4294967296 - 1 =
 * 4294967295. The report is 7002 characters long with its blank and line break, and passes because
 * it is trimmed to 7000 before it is measured. Keys that a schema does not list, such as
 * `lastUsed` of a bookmark, are dropped without an error.
 */
const accepted: Case[] = [
  {
    when: 'a poke has no message',
    to: 'connection.pokeClient',
    request: { clientId: 7 },
    served: { clientId: 7, message: '' },
  },
  {
    when: 'an emoji fills the nickname to its limit',
    to: 'connection.setOwnNickname',
    request: { nickname: `${'a'.repeat(28)}🎧` },
  },
  {
    when: 'a ban names no duration',
    to: 'connection.banClient',
    request: { clientId: 7 },
    served: { clientId: 7, reason: '', durationSeconds: 0 },
  },
  {
    when: 'an edit changes one power only',
    to: 'connection.editChannel',
    request: { channelId: 'ch-1', neededPowers: { join: 50 } },
  },
  {
    when: 'an edit takes the password away',
    to: 'connection.editChannel',
    request: { channelId: 'ch-1', password: '' },
  },
  {
    when: 'a channel inherits its family limit',
    to: 'connection.createChannel',
    request: { name: 'Lobby', maxFamilyClients: 'inherited' },
  },
  {
    when: 'channel details are asked for by the bare id',
    to: 'connection.getChannelEditDetails',
    request: 'ch-1',
    served: { channelId: 'ch-1', refresh: true },
  },
  {
    when: 'a server edit names a property that nobody may change',
    to: 'connection.editServer',
    request: { virtualserver_port: 1, virtualserver_name: 'Home' },
    served: { virtualserver_name: 'Home' },
  },
  {
    when: 'the server log is asked for without more',
    to: 'connection.viewServerLog',
    request: {},
    served: { lines: 100, instance: false },
  },
  {
    when: 'a file stands in the top folder',
    to: 'connection.deleteChannelFile',
    request: { channelId: 'ch-1', name: 'a' },
    served: { channelId: 'ch-1', path: '/', name: 'a' },
  },
  {
    when: 'an icon id comes as a signed number',
    to: 'serverIcons.resolve',
    request: { iconId: -1 },
    served: { iconId: 4294967295 },
  },
  {
    when: 'an icon id is no number',
    to: 'serverIcons.resolve',
    request: { iconId: 'x' },
    served: { iconId: 0 },
  },
  {
    when: 'one bot setting changes',
    to: 'musicBots.editSettings',
    request: { botId: 'u-5', deletePlayed: true },
  },
  {
    when: 'a bot permission is removed',
    to: 'musicBots.setPermission',
    request: { botId: 'u-5', permission: 'i_x', value: null },
  },
  {
    when: 'a volume lies between two whole numbers',
    to: 'musicBots.setVolume',
    request: { botId: 'u-5', volume: 150.5 },
  },
  {
    when: 'a message is one blank',
    to: 'chat.send',
    request: { channelId: 'server-root', text: ' ' },
  },
  {
    when: 'groups are asked for by the bare target',
    to: 'permissions.listGroups',
    request: 'server',
    served: { target: 'server', live: false },
  },
  {
    when: 'a new group names no type',
    to: 'permissions.createGroup',
    request: { target: 'server', name: 'Guests' },
    served: { target: 'server', name: 'Guests', type: 1 },
  },
  {
    when: 'a report is as long as it may be, with blanks around it',
    to: 'app.sendProblemReport',
    request: { description: ` ${'a'.repeat(7000)}\n`, email: ' a@b.de ', attachLogs: true },
    served: { description: 'a'.repeat(7000), email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a wish comes without a sender',
    to: 'app.sendFeatureRequest',
    request: { title: 'Dark mode', description: 'Please' },
    served: { title: 'Dark mode', description: 'Please', name: '', email: '' },
  },
  {
    when: 'a window opens without a word',
    to: 'app.openSettingsWindow',
    request: undefined,
    served: {},
  },
  {
    when: 'a window opens with null for nothing',
    to: 'app.openChannelDescriptionWindow',
    request: null,
    served: { mode: 'server' },
  },
  { when: 'one of the preferences changes', to: 'app.setViewPreferences', request: { showToolbar: false } },
  {
    when: 'a colour scheme is unknown',
    to: 'app.setColorScheme',
    request: { scheme: 'sepia' },
    served: { scheme: 'dark' },
  },
  {
    when: 'the news are wanted in a language they do not have',
    to: 'app.refreshStatusNews',
    request: { lang: 'fr' },
    served: { lang: 'de' },
  },
  {
    when: 'the news are wanted in no language',
    to: 'app.refreshStatusNews',
    request: {},
    served: { lang: 'de' },
  },
  {
    when: 'the video window gets an unknown order',
    to: 'app.controlVideoWindow',
    request: { action: 'explode' },
    served: { action: 'get' },
  },
  { when: 'an update channel is a number', to: 'updater.setChannel', request: 7, served: 'beta' },
  {
    when: 'a bookmark brings no nickname, but a date that only we set',
    to: 'bookmarks.save',
    request: { label: 'Home', address: 'example.org', lastUsed: 5 },
    served: { label: 'Home', address: 'example.org', nickname: 'Brondal User' },
  },
  { when: 'no badge is to be shown', to: 'forum.equipBadges', request: { badgeIds: [] } },
  {
    when: 'the catalogue is asked for everything',
    to: 'soundPacks.listCatalog',
    request: undefined,
    served: {},
  },
  {
    when: 'a name of blanks is to keep the old one',
    to: 'identities.rename',
    request: { id: 'a', name: '   ' },
  },
  {
    when: 'a broadcast starts with its track alone',
    to: 'media.startCamera',
    request: { ssrc: 9 },
    served: { ssrc: 9, maxBitrate: 4_000_000, keyframeInterval: 5000, audioSsrc: 0 },
  },
  { when: 'both broadcasts stop', to: 'media.stopBroadcast', request: undefined, served: {} },
  { when: 'the candidates end', to: 'media.sendRtcIceCandidate', request: {} },
  {
    when: 'a watcher closes the player',
    to: 'media.sendWatchTogether',
    request: { type: 'player-closed' },
    served: { type: 'player-closed', payload: {} },
  },
  {
    when: 'older preferences lack the newer fields, and one is out of range',
    to: 'voice.applyStartupPreferences',
    request: { ...audioPreferences, masterVolume: 900, voiceActivationMode: 'psychic' },
    served: {
      ...audioPreferences,
      masterVolume: 900,
      playbackBoost: 100,
      rnnoise: false,
      noiseSuppressionStrength: 0,
      autoGain: false,
      voiceActivationMode: 'volume-gate',
      echoCancellation: false,
      ...DEFAULT_VOICE_OPTIONS,
    },
  },
]

/**
 * The test sees only that parsing failed, so a second mistake in a case would hide the rule that
 * it is there for. Several cases mirror an accepted one. 29 letters and an emoji make 31 units and
 * are refused, though counting the emoji once would give 30. A report of 7001 characters has no
 * blanks to lose. A bot permission without `value` fails where null means removal. A default fills
 * in for undefined only, so null is refused there, unlike in records wrapped by `mayBeLeftOut`. A
 * duration of 0 is fine for a ban but not for a temporary password.
 */
const refused: Case[] = [
  { when: 'the address is empty', to: 'connection.connect', request: { address: '', nickname: 'Ada' } },
  {
    when: 'a default meets null instead of nothing',
    to: 'connection.setQuitMessage',
    request: { message: null },
  },
  {
    when: 'the quit message is one character too long',
    to: 'connection.setQuitMessage',
    request: { message: 'a'.repeat(256) },
  },
  {
    when: 'an emoji takes the nickname over its limit',
    to: 'connection.setOwnNickname',
    request: { nickname: `${'a'.repeat(29)}🎧` },
  },
  { when: 'a client id has a fraction', to: 'connection.pokeClient', request: { clientId: 1.5 } },
  { when: 'a client id is NaN', to: 'connection.pokeClient', request: { clientId: Number.NaN } },
  {
    when: 'a kick is neither from channel nor server',
    to: 'connection.kickClient',
    request: { clientId: 7, reasonId: 3 },
  },
  {
    when: 'a ban would end before it begins',
    to: 'connection.banClient',
    request: { clientId: 7, durationSeconds: -1 },
  },
  {
    when: 'nobody is to be moved',
    to: 'connection.moveClients',
    request: { clientIds: [], channelId: 'ch-1' },
  },
  {
    when: 'an edit takes the name away',
    to: 'connection.editChannel',
    request: { channelId: 'ch-1', name: '' },
  },
  {
    when: 'a channel inherits its own limit',
    to: 'connection.createChannel',
    request: { name: 'Lobby', maxClients: 'inherited' },
  },
  {
    when: 'a complaint says nothing',
    to: 'connection.addComplaint',
    request: { targetDatabaseId: 2, message: '' },
  },
  {
    when: 'a temporary password is valid for no time',
    to: 'connection.createTemporaryServerPassword',
    request: { password: 'a', durationSeconds: 0 },
  },
  {
    when: 'a key gives an unknown kind of group',
    to: 'connection.createPrivilegeKey',
    request: { type: 2, groupId: 6 },
  },
  { when: 'a page of clients is too long', to: 'connection.listClientDb', request: { duration: 201 } },
  {
    when: 'a folder name is too long',
    to: 'connection.createChannelFolder',
    request: { channelId: 'ch-1', name: 'a'.repeat(129) },
  },
  { when: 'a query name is too short', to: 'connection.createQuery', request: { username: 'ab' } },
  {
    when: 'a bot permission has no value',
    to: 'musicBots.setPermission',
    request: { botId: 'u-5', permission: 'i_x' },
  },
  {
    when: 'a message is deleted outside a channel',
    to: 'chat.deleteMessage',
    request: { channelId: 'ch-12a', timestamp: 1 },
  },
  {
    when: 'typing is reported to a channel',
    to: 'connection.sendPrivateChatStatus',
    request: { channelId: 'ch-1', status: 'composing' },
  },
  {
    when: 'a client in a channel lacks the channel',
    to: 'permissions.listValues',
    request: { kind: 'client-channel', clientDatabaseId: 2 },
  },
  { when: 'groups of clients are asked for', to: 'permissions.listGroups', request: 'client' },
  {
    when: 'a report holds only blanks',
    to: 'app.sendProblemReport',
    request: { description: ' \n', email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a report is one character too long',
    to: 'app.sendProblemReport',
    request: { description: 'a'.repeat(7001), email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a default meets null',
    to: 'app.sendFeatureRequest',
    request: { title: 'a', description: 'b', name: null },
  },
  {
    when: 'a group is renamed without its id',
    to: 'app.openPermissionGroupRenameWindow',
    request: { target: 'server' },
  },
  {
    when: 'a file window has no channel name',
    to: 'app.openChannelFilesWindow',
    request: { channelId: 'ch-1', channelName: '' },
  },
  { when: 'a file is written without bytes', to: 'app.writeFile', request: { path: '/a' } },
  {
    when: 'a bookmark has an empty nickname',
    to: 'bookmarks.save',
    request: { label: 'Home', address: 'example.org', nickname: '' },
  },
  {
    when: 'a server nickname leads to port 0',
    to: 'serverNicknames.create',
    request: { nickname: 'home', targetType: 'ip', host: '192.0.2.1', port: 0 },
  },
  {
    when: 'more badges are to be shown than any account may',
    to: 'forum.equipBadges',
    request: { badgeIds: [1, 2, 3, 4, 5, 6, 7, 8, 9] },
  },
  { when: 'a login has no password', to: 'forum.login', request: { username: 'ada', password: '' } },
  {
    when: 'a download has an empty image address',
    to: 'soundPacks.download',
    request: { catalogId: '5', downloadUrl: 'https://example.org/a.zip', imageUrl: '' },
  },
  {
    when: 'a plugin comes from no address',
    to: 'plugins.installFromCatalog',
    request: { catalogId: '5', downloadUrl: 'a.zip' },
  },
  {
    when: 'a session description is empty',
    to: 'media.sendRtcDescription',
    request: { mode: 'offer', sdp: '' },
  },
  {
    when: 'a track number has a fraction',
    to: 'media.startScreenShare',
    request: { ssrc: 1.5 },
  },
  {
    when: 'a video address is too long',
    to: 'media.sendWatchTogether',
    request: { type: 'update-status', payload: { videoUrl: 'a'.repeat(2049) } },
  },
]

// The default for `served` makes the request its own expected result, so a case without it demands
// that parsing changes nothing.
test.each(accepted)('a request is served when $when', ({ to, request, served = request }) => {
  // `parse` throws on a refusal, so the failure shows zod's issues. The strict comparison tells a
  // key holding undefined from an absent one, which a looser one would overlook when a schema adds
  // an empty optional field.
  expect(IPC_CHANNELS[to].request.parse(request)).toStrictEqual(served)
})

// `served` is not read here, so giving one in this table would have no effect.
test.each(refused)('a request is refused when $when', ({ to, request }) => {
  // `safeParse` reports a refusal as a result. An error thrown inside a transform is no such
  // result: it would escape and fail the test, so a case passes only when the schema itself turns
  // the value down.
  expect(IPC_CHANNELS[to].request.safeParse(request).success).toBe(false)
})

// Covers a default on the sending side, where no reply comes back and the payload is all there is
// to check.
test('a voice frame without a codec is sent as the usual one', () => {
  const data = new Uint8Array([1])
  // The caller passes `data` alone and the parsed payload gains `codec: 4`, the difference between
  // `SendPayload` and `HeardPayload`. The bytes have to come through as a Uint8Array with the same
  // content, since the strict comparison also looks at the type.
  expect(IPC_CHANNELS['voice.sendFrame'].payload.parse({ data })).toStrictEqual({ codec: 4, data })
})
