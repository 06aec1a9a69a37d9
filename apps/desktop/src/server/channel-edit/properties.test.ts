import type { CreateChannelRequest } from '@brondal/shared/channel-edit/records.ts'
import { expect, test } from 'vitest'
import { buildChannelPropertyParams } from './properties.ts'

test.each<{ request: Partial<CreateChannelRequest>; params: string }>([
  { request: {}, params: '' },
  { request: { isDefault: false, orderAfterChannelId: 'u-7' }, params: '' },
  { request: { isDefault: true, orderAfterChannelId: '' }, params: 'channel_flag_default=1 channel_order=0' },
  { request: { password: '' }, params: 'channel_password= channel_flag_password=0' },
  {
    request: { password: 'secret' },
    params: 'channel_password=5en6G6MezRroT3XKqkdPOmY/BfQ= channel_flag_password=1',
  },
  {
    request: { channelType: 'temporary', encrypted: false, deleteDelay: 0 },
    params:
      'channel_flag_permanent=0 channel_flag_semi_permanent=0 channel_delete_delay=0 channel_codec_is_unencrypted=1',
  },
  {
    request: { maxClients: 0, maxFamilyClients: 'inherited' },
    params:
      'channel_flag_maxclients_unlimited=0 channel_maxclients=0 channel_flag_maxfamilyclients_inherited=1 ' +
      'channel_flag_maxfamilyclients_unlimited=0 channel_maxfamilyclients=-1',
  },
])('$request is sent as "$params"', ({ request, params }) => {
  const pairs = Object.entries(buildChannelPropertyParams(request))
  expect(pairs.map(([key, value]) => `${key}=${value}`).join(' ')).toBe(params)
})
