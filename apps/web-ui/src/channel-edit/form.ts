import { CODEC_OPUS_VOICE } from '@brondal/shared/audio/voice-size.ts'
import type { ChannelEditDetails } from '@brondal/shared/channel-edit/records.ts'
import { EMPTY_NEEDED_POWERS, type NeededPower } from '@brondal/shared/channels/needed-powers.ts'

/** A channel as people see it in the window. The channel tree tells where it stands, until they choose a place. */
export type ChannelEditForm = Omit<ChannelEditDetails, 'siblings' | 'orderAfterChannelId'> & {
  orderAfterChannelId?: string
}

/** Begins the names of the powers among the fields that people have changed. */
export const POWER_KEY_PREFIX = 'neededPowers.'
export const DEFAULT_DELETE_DELAY = 60

export function defaultDetails(name = ''): ChannelEditForm {
  return {
    channelId: '',
    name,
    passwordSet: false,
    topic: '',
    description: '',
    phoneticName: '',
    iconId: 0,
    channelType: 'permanent',
    isDefault: false,
    neededTalkPower: 0,
    codec: CODEC_OPUS_VOICE,
    codecQuality: 6,
    encrypted: false,
    deleteDelay: DEFAULT_DELETE_DELAY,
    maxClients: 'unlimited',
    maxFamilyClients: 'inherited',
    neededPowers: EMPTY_NEEDED_POWERS,
  }
}

/** What the server says now, with what people have changed meanwhile. */
export function rebaseChannelEditForm(
  current: ChannelEditForm,
  loaded: ChannelEditForm,
  touched: ReadonlySet<string>,
): ChannelEditForm {
  const form = { ...loaded, neededPowers: { ...loaded.neededPowers } }
  for (const field of touched) {
    const power = powerNamed(field)
    if (power) form.neededPowers[power] = current.neededPowers[power]
    else Object.assign(form, { [field]: current[field as keyof ChannelEditForm] })
  }
  return form
}

/** The fields that look different by now than they did when the form was sent. */
export function touchedSince(
  sent: ChannelEditForm,
  current: ChannelEditForm,
  touched: ReadonlySet<string>,
): ReadonlySet<string> {
  const valueIn = (form: ChannelEditForm, field: string) => {
    const power = powerNamed(field)
    return power ? form.neededPowers[power] : form[field as keyof ChannelEditForm]
  }
  return new Set([...touched].filter((field) => valueIn(current, field) !== valueIn(sent, field)))
}

const powerNamed = (field: string) =>
  field.startsWith(POWER_KEY_PREFIX) ? (field.slice(POWER_KEY_PREFIX.length) as NeededPower) : undefined
