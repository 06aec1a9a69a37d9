import type { CreateChannelRequest } from '@brondal/shared/channel-edit/records.ts'
import { type CommandValues, commandRows } from '../../protocol/command.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'

/** What a request says of a channel, as servers name it. What it leaves out stays as it is. */
export function buildChannelPropertyParams(request: Partial<CreateChannelRequest>): NotifyRow {
  const { channelType, isDefault, encrypted, maxClients, maxFamilyClients } = request
  const values: CommandValues = {
    channel_name: request.name,
    channel_topic: request.topic,
    channel_description: request.description,
    channel_name_phonetic: request.phoneticName,
    channel_icon_id: request.iconId,
    ...passwordParams(request.password),
    ...(channelType && {
      channel_flag_permanent: channelType === 'permanent',
      channel_flag_semi_permanent: channelType === 'semi-permanent',
    }),
    // The flag only ever moves on to another channel.
    channel_flag_default: isDefault || undefined,
    channel_order: orderOf(request.orderAfterChannelId),
    channel_needed_talk_power: request.neededTalkPower,
    channel_codec: request.codec,
    channel_codec_quality: request.codecQuality,
    channel_delete_delay: request.deleteDelay,
    channel_codec_is_unencrypted: encrypted === undefined ? undefined : !encrypted,
    ...(maxClients !== undefined && {
      channel_flag_maxclients_unlimited: maxClients === 'unlimited',
      channel_maxclients: limitOf(maxClients),
    }),
    ...(maxFamilyClients !== undefined && {
      channel_flag_maxfamilyclients_inherited: maxFamilyClients === 'inherited',
      channel_flag_maxfamilyclients_unlimited: maxFamilyClients === 'unlimited',
      channel_maxfamilyclients: limitOf(maxFamilyClients),
    }),
  }
  return commandRows(values)[0] as NotifyRow
}

/** An empty password takes the old one away. */
function passwordParams(password: string | undefined) {
  if (password === undefined) return {}
  return { channel_password: hashPassword(password), channel_flag_password: password !== '' }
}

function orderOf(siblingTreeId: string | undefined): bigint | undefined {
  return siblingTreeId === '' ? 0n : parseTreeBigInt(siblingTreeId ?? '', 'ch-')
}

const limitOf = (limit: number | string) => (typeof limit === 'number' ? limit : -1)
