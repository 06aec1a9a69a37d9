import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestCore } from '../testing.ts'
import { createCommandErrors } from './command-errors.ts'
import { createPermissionNotice } from './permission-notice.ts'

function receive(row: NotifyRow, { state = 'connected' as ConnectionState, withForum = false } = {}) {
  const lines: string[] = []
  const core = createTestCore({
    pushEvent: (text) => lines.push(text),
    emitSound: vi.fn(),
    emitWhisperNoTargets: vi.fn(),
    failConnect: vi.fn(),
    isConnectingWithForum: () => withForum,
    areCommandErrorsSuppressed: () => false,
  })
  Object.assign(core.service, createCommandErrors(core), createPermissionNotice(core))
  const { model, service } = core
  model.state = state
  model.permissionIdToName.set(12, 'b_client_kick')
  model.neededPermissionsByName.set('i_client_max_avatar_filesize', 204_800)
  service.handleCommandError(row)
  return { ...core, lines, failures: vi.mocked(service.failConnect).mock.calls.map(([error]) => error) }
}

test.each<{ row: NotifyRow; line?: string }>([
  { row: { id: '777' }, line: 'Maximale Client-Anzahl im Channel erreicht' },
  { row: { id: '781', msg: 'invalid channel password' }, line: 'Channel-Passwort ist falsch' },
  { row: { id: '1', msg: 'Channel needs a password' }, line: 'Channel-Passwort erforderlich' },
  {
    row: { id: '2051', msg: 'invalid file path', name: '/icon_-5', extra_msg: 'x' },
    line: 'Fehler (2051): invalid file path — Icon 4294967291 (/icon_-5)',
  },
  { row: { id: '2051' }, line: 'Fehler (2051): Datei nicht gefunden' },
  {
    row: { id: '1538', msg: ' invalid parameter ', extra_msg: 'cid' },
    line: 'Fehler (1538): invalid parameter (cid)',
  },
  { row: { id: '1538', msg: 'same', extra_msg: 'same' }, line: 'Fehler (1538): same' },
  { row: { id: '9' }, line: 'Fehler (9): Unbekannter Fehler' },
  { row: { id: '1792', msg: 'not possible' }, line: 'Fehler (1792): not possible' },
  { row: { id: '1792', extra_msg: 'unknownmediachannel 3' } },
  { row: { id: '1538', return_code: 'nc-12' } },
  { row: { id: '1281', msg: 'database empty result set' } },
  { row: { id: '1', msg: 'SQL no modifications' } },
  { row: {} },
])('the error $row says: $line', ({ row, line }) => {
  expect(receive(row).lines).toEqual(line ? [line] : [])
  expect(receive(row, { state: 'error' }).lines).toEqual([])
})

test.each<NotifyRow>([{ id: '1804' }, { id: '1', msg: 'There are no whisper targets' }])(
  'the error $id ends a whisper that nobody hears',
  (row) => {
    const { service, lines } = receive(row)
    expect(service.emitWhisperNoTargets).toHaveBeenCalledTimes(1)
    expect(lines).toEqual([])
  },
)

const missing = 'Unzureichende Client-Berechtigungen. Fehlende Berechtigung: '
test.each<{ row: NotifyRow; line?: string }>([
  { row: { failed_permid: '12', failed_permsid: 'other' }, line: `${missing}b_client_kick` },
  { row: { failed_permid: '13', permsid: 'b_client_ban' }, line: `${missing}b_client_ban` },
  { row: { failed_permid: '13', failed_permsid: '13' }, line: `${missing}permid 13` },
  { row: {}, line: `${missing}unbekannt` },
  { row: { failed_permsid: 'b_virtualserver_servergroup_list' } },
  {
    row: { failed_permsid: 'i_client_max_avatar_filesize' },
    line: 'Avatar-Upload abgelehnt: i_client_max_avatar_filesize (Limit 200.0 KiB (204800 Bytes)). Der Wert ist in Bytes — für 1 MiB z.B. 1048576 setzen, oder -1 für unbegrenzt.',
  },
])('a missing permission with $row says: $line', ({ row, line }) => {
  const { service, lines } = receive({ id: '2568', ...row })
  expect(lines).toEqual(line ? [line] : [])
  expect(service.emitSound).toHaveBeenCalledWith('error.insufficient_permissions')
})

const refused = 'Server akzeptiert die Forum-Identität nicht'
test.each<{ row: NotifyRow; withForum?: boolean; says?: string }>([
  {
    row: { id: '4099', msg: 'identity proof failed' },
    withForum: true,
    says: `${refused} (Signaturprüfung fehlgeschlagen — Server-Key ≠ Brondal-Forum-Key?)`,
  },
  { row: { msg: 'identity proof failed' }, withForum: true, says: refused },
  { row: { id: '5', msg: 'invalid handshake' }, withForum: true, says: `${refused} (id=5)` },
  { row: { id: '4099', msg: 'no' }, says: 'Identitätsnachweis fehlgeschlagen: no' },
  { row: { id: '4096', msg: 'no' }, says: 'Handshake fehlgeschlagen: no' },
  { row: { id: '4098' }, says: 'Handshake fehlgeschlagen (id=4098)' },
  {
    row: { id: '4100' },
    withForum: true,
    says: 'Forum-Identität abgelaufen. Bitte erneut im Forum einloggen.',
  },
  {
    row: { id: '518' },
    withForum: true,
    says: 'Handshake unvollständig (clientinit zu früh). Bitte erneut verbinden.',
  },
  { row: { id: '1027', msg: 'server full' }, withForum: true },
])('the error $row fails a connect with: $says', ({ row, withForum = false, says }) => {
  const { failures, lines } = receive(row, { state: 'connecting', withForum })
  expect(failures.map((failure) => failure.message)).toEqual(says ? [says] : [])
  // People then go on as their identity.
  const isRefusal = says?.startsWith(refused) || row.id === '4100'
  expect(failures.some((failure) => 'forumHandshakeRejected' in failure)).toBe(isRefusal)
  expect(lines).toEqual([])
})
