/*
 * Sends error rows to a session and checks where each ends up: as a line in the event log, as a
 * sound, as the end of a whisper or as the failure of a connect. The state decides between these,
 * so receive builds a fresh session for the state and identity that a case names. The expected
 * texts are the German ones, so a change of wording there shows up here.
 */
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { joiningOf } from '../leaving/running-connect.ts'
import { allowProtocolSounds } from '../sounds/emit.ts'
import { createTestSession } from '../testing.ts'

/**
 * Prepares all places where an error can surface, sends the row once and returns what arrived in
 * each.
 */
function receive(row: NotifyRow, { state = 'connected' as ConnectionState, withForumIdentity = false } = {}) {
  const session = createTestSession()
  const { model, service, hear, sent } = session
  const whisperEnded = vi.fn()
  service.onWhisperNoTargets(whisperEnded)
  const failures: Error[] = []
  joiningOf(session).current = {
    withForumIdentity,
    failure: { ...Promise.withResolvers(), reject: (error) => failures.push(error) },
    channelList: Promise.withResolvers(),
  }
  allowProtocolSounds(session)
  model.state = state
  // Permission 12 gets a name from the list. Number 13 arrives only as a needed permission with
  // the value 204800, which is the limit that the avatar notice quotes.
  hear('notifypermissionlist', { permid: '12', permname: 'b_client_kick' })
  hear('notifyclientneededpermissions', {
    permid: '13',
    permsid: 'i_client_max_avatar_filesize',
    permvalue: '204800',
  })
  hear('error', row)
  return {
    lines: sent('connection.eventLogged').map(({ text }) => text),
    sounds: sent('connection.soundTriggered').map(({ key }) => key),
    failures,
    whisperEnded,
  }
}

// Cases without a line are routine or answered elsewhere. The icon number is read as unsigned 32
// bits: 4294967296 - 5 = 4294967291. Extra text is shown in brackets unless it repeats the message
// or a file is named instead.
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
  // The same row is silent once the session is in the error state.
  expect(receive(row, { state: 'error' }).lines).toEqual([])
})

test.each<NotifyRow>([{ id: '1804' }, { id: '1', msg: 'There are no whisper targets' }])(
  'the error $id ends a whisper that nobody hears',
  (row) => {
    const { whisperEnded, lines } = receive(row)
    expect(whisperEnded).toHaveBeenCalledTimes(1)
    expect(lines).toEqual([])
  },
)

const missing = 'Unzureichende Client-Berechtigungen. Fehlende Berechtigung: '
// A number that the list knows wins over the name in the row, as with 12. Number 13 is not in that
// list, so the name from permsid is used, and a name that is itself a number leaves just the
// permid. The limit is worked out as 204800 / 1024 = 200.0 KiB.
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
  const { lines, sounds } = receive({ id: '2568', ...row })
  expect(lines).toEqual(line ? [line] : [])
  // The sound comes even for the case whose line is left out.
  expect(sounds).toEqual(['error.insufficient_permissions'])
})

const refused = 'Server akzeptiert die Forum-Identität nicht'
// The same handshake error reads differently with a forum identity. Error 1027 is no handshake
// error here, so the connect is left running.
test.each<{ row: NotifyRow; withForumIdentity?: boolean; says?: string }>([
  {
    row: { id: '4099', msg: 'identity proof failed' },
    withForumIdentity: true,
    says: `${refused} (Signaturprüfung fehlgeschlagen — Server-Key ≠ Brondal-Forum-Key?)`,
  },
  { row: { msg: 'identity proof failed' }, withForumIdentity: true, says: refused },
  { row: { id: '5', msg: 'invalid handshake' }, withForumIdentity: true, says: `${refused} (id=5)` },
  { row: { id: '4099', msg: 'no' }, says: 'Identitätsnachweis fehlgeschlagen: no' },
  { row: { id: '4096', msg: 'no' }, says: 'Handshake fehlgeschlagen: no' },
  { row: { id: '4098' }, says: 'Handshake fehlgeschlagen (id=4098)' },
  {
    row: { id: '4100' },
    withForumIdentity: true,
    says: 'Forum-Identität abgelaufen. Bitte erneut im Forum einloggen.',
  },
  {
    row: { id: '518' },
    withForumIdentity: true,
    says: 'Handshake unvollständig (clientinit zu früh). Bitte erneut verbinden.',
  },
  { row: { id: '1027', msg: 'server full' }, withForumIdentity: true },
])('the error $row fails a connect with: $says', ({ row, withForumIdentity, says }) => {
  const { failures, lines } = receive(row, { state: 'connecting', withForumIdentity })
  expect(failures.map((failure) => failure.message)).toEqual(says ? [says] : [])
  // People then go on as their identity.
  const isRefusal = says?.startsWith(refused) || row.id === '4100'
  // The mark forumHandshakeRejected belongs to a refused or expired forum identity, but not to an
  // incomplete handshake such as 518.
  expect(failures.some((failure) => 'forumHandshakeRejected' in failure)).toBe(isRefusal)
  expect(lines).toEqual([])
})
