import { describe, expect, test } from 'vitest'
import { accountAndExtensionFamilies } from './accounts-extensions.ts'
import { applicationFamilies } from './application.ts'
import type { RequestOperation } from './operation.ts'
import { voiceAndMediaFamilies } from './voice-media.ts'

const { app } = applicationFamilies
const { voice, media } = voiceAndMediaFamilies
const { bookmarks, forum, identities, plugins, serverNicknames, soundPacks, updater } =
  accountAndExtensionFamilies

type Case = { when: string; to: RequestOperation; request: unknown; served?: unknown }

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

const accepted: Case[] = [
  {
    when: 'a report is as long as it may be, with blanks around it',
    to: app.sendProblemReport,
    request: { description: ` ${'a'.repeat(7000)}\n`, email: ' a@b.de ', attachLogs: true },
    served: { description: 'a'.repeat(7000), email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a wish comes without a sender',
    to: app.sendFeatureRequest,
    request: { title: 'Dark mode', description: 'Please' },
    served: { title: 'Dark mode', description: 'Please', name: '', email: '' },
  },
  {
    when: 'a window opens without a word',
    to: app.openSettingsWindow,
    request: undefined,
    served: {},
  },
  {
    when: 'a window opens with null for nothing',
    to: app.openChannelDescriptionWindow,
    request: null,
    served: { mode: 'server' },
  },
  { when: 'one of the preferences changes', to: app.setViewPreferences, request: { showToolbar: false } },
  {
    when: 'a colour scheme is unknown',
    to: app.setColorScheme,
    request: { scheme: 'sepia' },
    served: { scheme: 'dark' },
  },
  {
    when: 'the news are wanted in a language they do not have',
    to: app.refreshStatusNews,
    request: { lang: 'fr' },
    served: { lang: 'de' },
  },
  {
    when: 'the news are wanted in no language',
    to: app.refreshStatusNews,
    request: {},
    served: { lang: 'de' },
  },
  {
    when: 'the video window gets an unknown order',
    to: app.controlVideoWindow,
    request: { action: 'explode' },
    served: { action: 'get' },
  },
  { when: 'an update channel is a number', to: updater.setChannel, request: 7, served: 'beta' },
  {
    when: 'a bookmark brings no nickname, but a date that only we set',
    to: bookmarks.save,
    request: { label: 'Home', address: 'example.org', lastUsed: 5 },
    served: { label: 'Home', address: 'example.org', nickname: 'Brondal User' },
  },
  { when: 'no badge is to be shown', to: forum.equipBadges, request: { badgeIds: [] } },
  {
    when: 'the catalogue is asked for everything',
    to: soundPacks.listCatalog,
    request: undefined,
    served: {},
  },
  {
    when: 'a name of blanks is to keep the old one',
    to: identities.rename,
    request: { id: 'a', name: '   ' },
  },
  {
    when: 'a broadcast starts with its track alone',
    to: media.startCamera,
    request: { ssrc: 9 },
    served: { ssrc: 9, maxBitrate: 4_000_000, keyframeInterval: 5000, audioSsrc: 0 },
  },
  { when: 'both broadcasts stop', to: media.stopBroadcast, request: undefined, served: {} },
  { when: 'the candidates end', to: media.sendRtcIceCandidate, request: {} },
  {
    when: 'a watcher closes the player',
    to: media.sendWatchTogether,
    request: { type: 'player-closed' },
    served: { type: 'player-closed', payload: {} },
  },
  {
    when: 'older preferences lack the newer fields, and one is out of range',
    to: voice.applyStartupPreferences,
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
    },
  },
]

const refused: Case[] = [
  {
    when: 'a report holds only blanks',
    to: app.sendProblemReport,
    request: { description: ' \n', email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a report is one character too long',
    to: app.sendProblemReport,
    request: { description: 'a'.repeat(7001), email: 'a@b.de', attachLogs: true },
  },
  {
    when: 'a default meets null',
    to: app.sendFeatureRequest,
    request: { title: 'a', description: 'b', name: null },
  },
  {
    when: 'a group is renamed without its id',
    to: app.openPermissionGroupRenameWindow,
    request: { target: 'server' },
  },
  {
    when: 'a file window has no channel name',
    to: app.openChannelFilesWindow,
    request: { channelId: 'ch-1', channelName: '' },
  },
  { when: 'a file is written without bytes', to: app.writeFile, request: { path: '/a' } },
  {
    when: 'a bookmark has an empty nickname',
    to: bookmarks.save,
    request: { label: 'Home', address: 'example.org', nickname: '' },
  },
  {
    when: 'a server nickname leads to port 0',
    to: serverNicknames.create,
    request: { nickname: 'home', targetType: 'ip', host: '192.0.2.1', port: 0 },
  },
  {
    when: 'more badges are to be shown than any account may',
    to: forum.equipBadges,
    request: { badgeIds: [1, 2, 3, 4, 5, 6, 7, 8, 9] },
  },
  { when: 'a login has no password', to: forum.login, request: { username: 'ada', password: '' } },
  {
    when: 'a download has an empty image address',
    to: soundPacks.download,
    request: { catalogId: '5', downloadUrl: 'https://example.org/a.zip', imageUrl: '' },
  },
  {
    when: 'a plugin comes from no address',
    to: plugins.installFromCatalog,
    request: { catalogId: '5', downloadUrl: 'a.zip' },
  },
  {
    when: 'a session description is empty',
    to: media.sendRtcDescription,
    request: { mode: 'offer', sdp: '' },
  },
  {
    when: 'a track number has a fraction',
    to: media.startScreenShare,
    request: { ssrc: 1.5 },
  },
  {
    when: 'a video address is too long',
    to: media.sendWatchTogether,
    request: { type: 'update-status', payload: { videoUrl: 'a'.repeat(2049) } },
  },
]

describe('a request', () => {
  test.each(accepted)('is served when $when', ({ to, request, served = request }) => {
    expect(to.request.parse(request)).toStrictEqual(served)
  })

  test.each(refused)('is refused when $when', ({ to, request }) => {
    expect(to.request.safeParse(request).success).toBe(false)
  })
})

test('a voice frame without a codec is sent as the usual one', () => {
  const data = new Uint8Array([1])
  expect(voice.sendFrame.payload.parse({ data })).toStrictEqual({ codec: 4, data })
})
