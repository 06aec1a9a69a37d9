import type { ChannelInfo } from '@brondal/shared/info-panel/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { isTeamSpeakFlagSet, parseInteger } from '../../protocol/values.ts'
import type { ChannelEntry } from '../../session/model/model.ts'
import { parseChannelName } from '../../session/tree/channel-name.ts'

const CODECS = [
  'Speex Narrowband',
  'Speex Wideband',
  'Speex Ultra-Wideband',
  'CELT Mono',
  'Opus Voice',
  'Opus Music',
]

/** What the info panel shows of a channel. */
export function describeChannel(channel: ChannelEntry, currentClients: number): ChannelInfo {
  const { raw } = channel
  const codec = parseInteger(raw.channel_codec, 4)
  const quality = parseInteger(raw.channel_codec_quality, 6)
  const isLimited =
    raw.channel_flag_maxclients_unlimited !== undefined &&
    !isTeamSpeakFlagSet(raw.channel_flag_maxclients_unlimited)
  return {
    id: `ch-${channel.id}`,
    name: shownChannelName(channel),
    codec: t('channelInfo.codec', { codec: CODECS[codec] ?? `Codec ${codec}`, quality }),
    properties: propertiesOf(channel),
    currentClients,
    maxClients: isLimited ? parseInteger(raw.channel_maxclients, 0) : 'unlimited',
    moderated: channel.neededTalkPower > 0,
    topic: raw.channel_topic ?? '',
    description: channel.description,
  }
}

/** As in the tree. A spacer without a text has only its tag. */
export const shownChannelName = ({ name, parentID }: ChannelEntry): string =>
  parseChannelName(name, parentID === 0n).name.trim() || name

function propertiesOf({ raw, password }: ChannelEntry): string[] {
  const properties = [lifetimeOf(raw)]
  if (isTeamSpeakFlagSet(raw.channel_flag_default)) properties.unshift(t('channelInfo.default'))
  if (password) properties.push(t('channelInfo.password'))
  const unencrypted = raw.channel_codec_is_unencrypted
  if (unencrypted !== undefined) {
    properties.push(t(isTeamSpeakFlagSet(unencrypted) ? 'channelInfo.unencrypted' : 'channelInfo.encrypted'))
  }
  return properties.filter(Boolean)
}

function lifetimeOf(raw: NotifyRow): string {
  if (isTeamSpeakFlagSet(raw.channel_flag_permanent)) return t('channelInfo.permanent')
  if (isTeamSpeakFlagSet(raw.channel_flag_semi_permanent)) return t('channelInfo.semiPermanent')
  return raw.channel_flag_permanent === undefined ? '' : t('channelInfo.temporary')
}
