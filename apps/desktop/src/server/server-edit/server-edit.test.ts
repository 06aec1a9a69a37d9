import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { EditableServerPropertiesSchema } from '@brondal/shared/server-edit/records.ts'
import { expect, test } from 'vitest'
import { openServerOperations, refusal } from '../testing.ts'
import { editServer, getEditableServerProperties } from './server-edit.ts'

test('the editable properties are what the server told, and else what servers begin with', () => {
  const { session, model } = openServerOperations()
  model.serverInfo = { name: 'Home' } as ServerInfo
  model.serverProperties = {
    virtualserver_password: 'secret',
    virtualserver_icon_id: '-1',
    virtualserver_maxclients: '64',
    virtualserver_priority_speaker_dimm_modificator: '-12.5',
    virtualserver_weblist_enabled: '1',
    virtualserver_log_client: '0',
  }
  const properties = getEditableServerProperties(session)
  expect(EditableServerPropertiesSchema.strict().parse(properties)).toMatchObject({
    virtualserver_name: 'Home',
    virtualserver_password: '',
    virtualserver_icon_id: 4294967295,
    virtualserver_maxclients: 64,
    virtualserver_upload_quota: -1,
    virtualserver_priority_speaker_dimm_modificator: -12.5,
    virtualserver_weblist_enabled: true,
    virtualserver_log_client: false,
    virtualserver_log_query: true,
  })
  model.state = 'disconnected'
  expect(getEditableServerProperties(session)).toBeNull()
})

test('an edit shows at once, but for the password', async () => {
  const { session, model, lines, sent, log } = openServerOperations()
  model.serverInfo = { name: 'Home' } as ServerInfo
  await editServer(session, {
    virtualserver_password: 'new secret',
    virtualserver_name: 'Home & Garden',
    virtualserver_icon_id: -1,
    virtualserver_unique_identifier: 'fixed',
    virtualserver_weblist_enabled: true,
    virtualserver_log_query: false,
  })
  expect(lines).toEqual([
    'serveredit virtualserver_name=Home\\s&\\sGarden virtualserver_icon_id=4294967295 ' +
      'virtualserver_weblist_enabled=1 virtualserver_log_query=0 virtualserver_password=new\\ssecret',
  ])
  expect(sent('connection.serverInfoChanged')).toMatchObject([{ name: 'Home & Garden', iconId: 4294967295 }])
  expect(JSON.stringify(model.serverProperties)).not.toContain('secret')
  expect(log).toEqual(['Server-Einstellungen aktualisiert'])
})

test('a lone dash removes the password', async () => {
  const { session, lines } = openServerOperations()
  await editServer(session, { virtualserver_password: '-' })
  expect(lines).toEqual(['serveredit virtualserver_password='])
})

test('people read which text is too long for the server, and that it needs a name', async () => {
  const answer = { extraMsg: 'virtualserver_welcomemessage=1024' }
  const { session } = openServerOperations(() =>
    Object.assign(refusal(1541, 'invalid parameter size'), answer),
  )
  const edit = editServer(session, { virtualserver_welcomemessage: 'x'.repeat(2000) })
  await expect(edit).rejects.toThrow('Willkommensnachricht höchstens 1024 Zeichen')
  await expect(editServer(session, { virtualserver_name: ' ' })).rejects.toThrow(
    'Der Server braucht einen Namen',
  )
})

test.each([
  { changes: { virtualserver_unique_identifier: 'x', virtualserver_password: '' }, says: 'Keine änderbaren' },
  { changes: { virtualserver_name: 'x' }, says: 'Serveredit fehlgeschlagen (2568): insufficient' },
])('an edit that fails with "$says" changes nothing', async ({ changes, says }) => {
  const { session, model, log } = openServerOperations(() => refusal(2568, 'insufficient'))
  await expect(editServer(session, changes)).rejects.toThrow(says)
  expect([model.serverProperties, log]).toEqual([{}, []])
})
