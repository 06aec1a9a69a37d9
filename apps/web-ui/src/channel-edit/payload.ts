import type { CreateChannelRequest, EditChannelRequest } from '@brondal/shared/channel-edit/records.ts'
import { NEEDED_POWERS } from '@brondal/shared/channels/needed-powers.ts'
import type { ChannelEditForm } from './form.ts'

const SENT_AS_THEY_ARE = [
  'topic',
  'description',
  'phoneticName',
  'iconId',
  'channelType',
  'isDefault',
  'orderAfterChannelId',
  'neededTalkPower',
  'codec',
  'codecQuality',
  'encrypted',
  'deleteDelay',
  'maxClients',
  'maxFamilyClients',
] as const

const REMOVES_PASSWORD = '-'

/** A new channel, whole. */
export function buildCreatePayload(
  { channelId: _none, passwordSet: _isNew, description, ...form }: ChannelEditForm,
  password: string,
  parentChannelId?: string,
): CreateChannelRequest {
  return {
    ...form,
    name: form.name.trim(),
    description: description ?? '',
    password: password.trim() ? password : undefined,
    parentChannelId,
  }
}

/** What people have changed, and nothing else: others may edit the same channel. */
export function buildChangedEditPayload(
  channelId: string,
  baseline: ChannelEditForm,
  form: ChannelEditForm,
  password: string,
): EditChannelRequest {
  const name = form.name.trim()
  const changed = SENT_AS_THEY_ARE.filter((field) => form[field] !== baseline[field])
  const powers = NEEDED_POWERS.filter((power) => form.neededPowers[power] !== baseline.neededPowers[power])
  return {
    channelId,
    ...(name !== baseline.name.trim() && { name }),
    ...Object.fromEntries(changed.map((field) => [field, form[field]])),
    ...(password.trim() && { password: password === REMOVES_PASSWORD ? '' : password }),
    ...(powers.length > 0 && {
      neededPowers: Object.fromEntries(powers.map((power) => [power, form.neededPowers[power]])),
    }),
  }
}

export const editPayloadHasChanges = (payload: EditChannelRequest): boolean => Object.keys(payload).length > 1
