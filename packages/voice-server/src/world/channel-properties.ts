import { lookOf, lookOfBearer, mistakenFor } from '@brondal/serving/look-alikes.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { passwordHash } from '../passwords.ts'
import type { Properties } from '../records/properties.ts'
import { lifetimeOf } from './channel-lifetime.ts'
import { mustBeAbleToWrite } from './markup.ts'
import { withoutTurns } from './nicknames.ts'
import { isStranger } from './people.ts'
import { isMore, may, mustHave, mustReach, neededPower, permissionOf } from './permissions.ts'
import { wholeText as text, wholeNumber } from './values.ts'
import type { Channel, Client, World } from './world.ts'

const flag = (text: string) => (text === '1' ? '1' : '0')
const number = (lowest: number, highest: number) => (text: string) =>
  String(wholeNumber(text, lowest, highest))
const limit = number(-1, 100_000)
/** Half of all icons may come with a negative number. */
const iconId = (value: string) => String(wholeNumber(value, -(2 ** 31), 2 ** 32 - 1) >>> 0)

type Rule = { read(text: string, key: string): string; create: string; modify: string }
const rule = (read: Rule['read'], subject: string, create = `b_channel_create_with_${subject}`): Rule => ({
  read,
  create,
  modify: `b_channel_modify_${subject}`,
})

const RULES: Record<string, Rule> = {
  channel_name: rule((name, key) => text(40)(withoutTurns(name), key), 'name', ''),
  channel_name_phonetic: rule(text(30), 'name', ''),
  channel_topic: rule(text(255), 'topic'),
  channel_description: rule(text(8192), 'description'),
  channel_icon_id: { read: iconId, create: 'b_icon_manage', modify: 'b_icon_manage' },
  channel_codec: rule(number(0, 5), 'codec', 'b_channel_create_modify_with_codec_opusmusic'),
  channel_codec_quality: rule(number(0, 10), 'codec_quality', ''),
  channel_needed_talk_power: rule(number(0, 100_000), 'needed_talk_power'),
  channel_delete_delay: rule(
    number(0, 31_536_000),
    'temp_delete_delay',
    'b_channel_modify_temp_delete_delay',
  ),
  channel_flag_maxclients_unlimited: rule(flag, 'maxclients'),
  channel_maxclients: rule(limit, 'maxclients'),
  channel_flag_maxfamilyclients_inherited: rule(flag, 'maxfamilyclients'),
  channel_flag_maxfamilyclients_unlimited: rule(flag, 'maxfamilyclients'),
  channel_maxfamilyclients: rule(limit, 'maxfamilyclients'),
}

/** The most that somebody may give to a channel. */
const LIMITS: Record<string, string> = {
  channel_codec_quality: 'i_channel_create_modify_with_codec_maxquality',
  channel_delete_delay: 'i_channel_create_modify_with_temp_delete_delay',
}

export type ChannelChanges = { properties: Properties; passwordHash?: string }

/** The changes that a new or edited channel takes from a request. What changes nothing needs no permission. */
export function readChannelChanges(world: World, client: Client, channel: Channel, row: Row): ChannelChanges {
  const isNew = !world.channels.has(channel.id)
  const allow = (create: string, modify: string) => {
    const permission = isNew ? create : modify
    if (permission) mustHave(world, client, permission, channel)
  }
  if (!isNew) {
    const needed = neededPower(channel, 'i_channel_needed_modify_power')
    mustReach(world, client, 'i_channel_modify_power', needed, channel)
  }

  const changes: ChannelChanges = { properties: {} }
  for (const [key, { read, create, modify }] of Object.entries(RULES)) {
    const value = row[key] === undefined ? undefined : read(row[key], key)
    if (value === undefined || value === channel.properties[key]) continue
    allow(create, modify)
    const limit = LIMITS[key]
    if (limit) mustReach(world, client, limit, Number(value), channel)
    changes.properties[key] = value
  }
  mustBeAbleToWrite(world, client, changes.properties.channel_description ?? '')
  const { channel_name } = changes.properties
  if (channel_name !== undefined) mustBeFreeName(client, channel, channel_name, channel.parent!)

  const password = row.channel_flag_password === '0' ? '' : row.channel_password
  if (password !== undefined && passwordHash(password) !== channel.passwordHash) {
    allow('b_channel_create_with_password', 'b_channel_modify_password')
    changes.passwordHash = passwordHash(password)
  }
  const isOpen = (changes.passwordHash ?? (isNew ? '' : undefined)) === ''
  if (isOpen && may(world, client, 'b_channel_create_modify_with_force_password', channel))
    throw new Refusal('channelNeedsPassword')

  const lifetime = lifetimeOf({ properties: { ...channel.properties, ...lifetimeFlags(row) } })
  if (isNew || lifetime !== lifetimeOf(channel)) {
    allow(`b_channel_create_${lifetime}`, `b_channel_modify_make_${lifetime}`)
    changes.properties.channel_flag_permanent = lifetime === 'permanent' ? '1' : '0'
    changes.properties.channel_flag_semi_permanent = lifetime === 'semi_permanent' ? '1' : '0'
    // What was to stay may have no delay, and would be gone at once.
    const hasDelay = row.channel_delete_delay !== undefined || channel.properties.channel_delete_delay !== '0'
    if (lifetime === 'temporary' && !hasDelay)
      changes.properties.channel_delete_delay =
        world.properties.virtualserver_channel_temp_delete_delay_default!
  }

  // What the server proposes is no more than somebody may give.
  for (const [key, permission] of Object.entries(LIMITS)) {
    const limit = permissionOf(world, client, permission, channel)
    const value = changes.properties[key] ?? (isNew ? channel.properties[key] : undefined)
    if (value !== undefined && isMore(Number(value), limit)) changes.properties[key] = String(limit)
  }

  const becomesDefault = row.channel_flag_default === '1' && channel.properties.channel_flag_default !== '1'
  if (becomesDefault) {
    allow('b_channel_create_with_default', 'b_channel_modify_make_default')
    changes.properties.channel_flag_default = '1'
  }
  const isDefault = becomesDefault || channel.properties.channel_flag_default === '1'
  if (isDefault && (lifetime !== 'permanent' || (changes.passwordHash ?? channel.passwordHash) !== '')) {
    throw new Refusal('defaultChannelMustBePermanent')
  }
  return changes
}

function lifetimeFlags({ channel_flag_permanent, channel_flag_semi_permanent }: Row): Properties {
  return {
    ...(channel_flag_permanent !== undefined && { channel_flag_permanent }),
    ...(channel_flag_semi_permanent !== undefined && { channel_flag_semi_permanent }),
  }
}

/** What strangers make looks like no other channel: people would talk there, and mean the other one. */
export function mustBeFreeName({ person }: Client, channel: Channel, name: string, parent: Channel): void {
  const siblings = parent.children.filter((sibling) => sibling !== channel)
  if (name.trim() === '') throw new Refusal('invalidParameter', { extra: 'channel_name' })
  const look = lookOf(name)
  const fits = mistakenFor(look)
  const looksLike = (other: string) => other === look || fits?.(other)
  const isTwin = (sibling: Channel) => {
    const { channel_name = '' } = sibling.properties
    return channel_name === name || (isStranger(person) && looksLike(lookOfBearer(sibling, channel_name)))
  }
  if (siblings.some(isTwin)) throw new Refusal('channelNameInUse')
}
