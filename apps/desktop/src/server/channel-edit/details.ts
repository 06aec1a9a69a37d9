/*
 * Puts together what the window for editing a channel needs, either from the session's model alone
 * or after asking the server. With `refresh`, three requests run side by side, and the channel is
 * read from the model again after them. The stored entry and its raw text fields then become typed
 * values, and small helpers decide what a missing flag means.
 */
import type {
  ChannelEditDetails,
  ChannelEditSibling,
  ChannelNeededPowers,
} from '@brondal/shared/channel-edit/records.ts'
import { compareNames } from '../../i18n/compare-names.ts'
import { Failure } from '../../i18n/failure.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { isTeamSpeakFlagSet, parseInteger, parseTreeBigInt } from '../../protocol/values.ts'
import type { ChannelEntry, SessionModel } from '../../session/model/model.ts'
import type { Session } from '../../session/session.ts'
import { fetchChannelProperties } from '../info-panel/channel-details.ts'
import { readChannelDescription } from './description.ts'
import { knownNeededPowers, loadNeededPowers } from './needed-powers.ts'

/** What the window that edits a channel begins with. `refresh` asks the server before. */
export async function getChannelEditDetails(
  session: Session,
  { channelId: treeId, refresh = false }: { channelId: string; refresh?: boolean },
): Promise<ChannelEditDetails> {
  const { model } = session
  const channelId = parseTreeBigInt(treeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  // Looks the channel up anew on each call, since it may be deleted or replaced in the model while
  // the requests run.
  const find = () => {
    const channel = model.channelMap.get(channelId)
    if (!channel) throw new Failure('channelEdit.notLoaded')
    return channel
  }
  // Also keeps requests from going out for a channel that the model does not hold.
  const known = find()
  if (!refresh) return describe(model, known, known.description, knownNeededPowers(session, channelId))
  // The result of the third is not taken: the channel is read from the model once all three are
  // done. If one of them rejects, there are no details at all.
  const [description, neededPowers] = await Promise.all([
    readChannelDescription(session, channelId),
    loadNeededPowers(session, channelId),
    fetchChannelProperties(session, channelId),
  ])
  return describe(model, find(), description, neededPowers)
}

function describe(
  model: SessionModel,
  channel: ChannelEntry,
  description: string | null,
  neededPowers: ChannelNeededPowers,
): ChannelEditDetails {
  const { id, name, order, password, iconId, neededTalkPower, raw } = channel
  // Kept apart from its flag because missing differs from '0': '0' means encrypted, while '1' and
  // a missing value both give false.
  const unencrypted = raw.channel_codec_is_unencrypted
  // An order of 0 names no channel to come after and becomes ''. Where the raw fields are missing,
  // the codec falls back to 4, its quality to 6 and the delay to 60.
  return {
    channelId: `ch-${id}`,
    name,
    passwordSet: password,
    topic: raw.channel_topic ?? '',
    description,
    phoneticName: raw.channel_name_phonetic ?? '',
    iconId,
    channelType: lifetimeOf(raw),
    isDefault: isTeamSpeakFlagSet(raw.channel_flag_default),
    orderAfterChannelId: order > 0n ? `ch-${order}` : '',
    siblings: siblingsOf(model, channel),
    neededTalkPower,
    codec: parseInteger(raw.channel_codec, 4),
    codecQuality: parseInteger(raw.channel_codec_quality, 6),
    encrypted: unencrypted !== undefined && !isTeamSpeakFlagSet(unencrypted),
    deleteDelay: parseInteger(raw.channel_delete_delay, 60),
    maxClients: maxClientsOf(raw),
    maxFamilyClients: maxFamilyClientsOf(raw),
    neededPowers,
  }
}

/**
 * The permanent flag wins over the semi-permanent one, and a channel with neither is temporary.
 */
function lifetimeOf(raw: NotifyRow): ChannelEditDetails['channelType'] {
  if (isTeamSpeakFlagSet(raw.channel_flag_permanent)) return 'permanent'
  return isTeamSpeakFlagSet(raw.channel_flag_semi_permanent) ? 'semi-permanent' : 'temporary'
}

function maxClientsOf(raw: NotifyRow): ChannelEditDetails['maxClients'] {
  // A missing flag counts as unlimited, even beside a number. With the flag at '0' and a maximum
  // of '5', the answer is 5.
  const { channel_flag_maxclients_unlimited: unlimited = '1' } = raw
  return isTeamSpeakFlagSet(unlimited) ? 'unlimited' : parseInteger(raw.channel_maxclients, 0)
}

function maxFamilyClientsOf(raw: NotifyRow): ChannelEditDetails['maxFamilyClients'] {
  const inherited = raw.channel_flag_maxfamilyclients_inherited
  const unlimited = raw.channel_flag_maxfamilyclients_unlimited
  if (isTeamSpeakFlagSet(inherited)) return 'inherited'
  // Unlimited is assumed only where both flags are missing. If one is there and neither is set,
  // the number counts, and a missing number gives 0.
  const isToldNothing = inherited === undefined && unlimited === undefined
  if (isToldNothing || isTeamSpeakFlagSet(unlimited)) return 'unlimited'
  return parseInteger(raw.channel_maxfamilyclients, 0)
}

/**
 * Leaves the channel itself out, as it cannot come after itself. Siblings with the same order are
 * sorted by name.
 */
function siblingsOf({ channelMap }: SessionModel, { id, parentID }: ChannelEntry): ChannelEditSibling[] {
  return [...channelMap.values()]
    .filter((channel) => channel.parentID === parentID && channel.id !== id)
    .sort((a, b) => Number(a.order - b.order) || compareNames(a.name, b.name))
    .map((channel) => ({ channelId: `ch-${channel.id}`, name: channel.name }))
}
