import { expect, test } from 'vitest'
import { type ChannelEditForm, defaultDetails } from './form.ts'
import { buildChangedEditPayload, editPayloadHasChanges } from './payload.ts'

const baseline = { ...defaultDetails('Den'), maxClients: 5, orderAfterChannelId: undefined }
const { neededPowers } = baseline

test.each<{ changes: Partial<ChannelEditForm>; password?: string; sent: object }>([
  { changes: { name: ' Den ', passwordSet: true }, password: '   ', sent: {} },
  { changes: { name: ' Hut ', description: ' ' }, sent: { name: 'Hut', description: ' ' } },
  { changes: {}, password: '-', sent: { password: '' } },
  { changes: {}, password: ' - ', sent: { password: ' - ' } },
  { changes: { maxClients: 0, maxFamilyClients: 'inherited' }, sent: { maxClients: 0 } },
  { changes: { neededPowers: { ...neededPowers, view: 3 } }, sent: { neededPowers: { view: 3 } } },
])('of $changes and the password "$password", $sent is sent', ({ changes, password = '', sent }) => {
  const payload = buildChangedEditPayload('ch-7', baseline, { ...baseline, ...changes }, password)
  expect(payload).toEqual({ channelId: 'ch-7', ...sent })
  expect(editPayloadHasChanges(payload)).toBe(Object.keys(sent).length > 0)
})
