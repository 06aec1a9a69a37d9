import { expect, test } from 'vitest'
import { getTreeSpriteIcon, trailingIconsFromMeta } from './icons.ts'

test.each([
  { type: 'channel', flags: ['own-channel', 'full'], icon: 'client-channel_green_subscribed' },
  { type: 'channel', flags: ['password', 'full'], icon: 'client-channel_red_subscribed' },
  { type: 'channel', flags: ['password'], icon: 'client-channel_yellow_subscribed' },
  { type: 'user', flags: ['talking'], locallyMuted: true, icon: 'client-input_muted_local' },
  { type: 'user', flags: ['self', 'talking'], locallyMuted: true, icon: 'client-player_on' },
  { type: 'user', flags: ['self', 'away'], whisperActive: true, icon: 'client-away' },
  { type: 'user', flags: ['self'], whisperActive: true, icon: 'client-player_whisper' },
  { type: 'user', flags: ['talking'], whisperActive: true, icon: 'client-player_on' },
  { type: 'bot', flags: ['input-muted', 'output-muted'], icon: 'client-output_muted' },
  { type: 'user', flags: ['channel-commander', 'talking'], icon: 'client-player_commander_on' },
] as const)('a $type that is $flags shows $icon', ({ type, flags, icon, ...options }) => {
  expect(getTreeSpriteIcon({ type, flags: [...flags] }, options)).toBe(icon)
})

test('icons that name no image are left out', () => {
  const icon = { iconId: 4_294_967_295, serverUniqueId: 'server=' }
  const badge = { url: ' https://forum.example/badge.png ', title: 'Helper' }
  const trailingIcons = [{ iconId: 5, serverUniqueId: '' }, badge, icon]
  expect(trailingIconsFromMeta({ trailingIcons })).toEqual([
    { url: 'https://forum.example/badge.png', title: 'Helper' },
    { ...icon, title: '' },
  ])
  expect(trailingIconsFromMeta({ trailingIcons: [], remoteIcon: icon })).toHaveLength(1)
  expect(trailingIconsFromMeta()).toEqual([])
})
