import type {
  CreateTemporaryServerPassword,
  TemporaryServerPasswordEntry,
} from '@brondal/shared/temporary-passwords/records.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

export async function listTemporaryServerPasswords({
  service,
}: Session): Promise<TemporaryServerPasswordEntry[]> {
  const options = { notifications: ['notifyservertemppasswordlist'], timeoutMs: 12_000 }
  const rows = await service.execCommandCollectingNotifies('servertemppasswordlist', {}, options)
  return rows.map((row) => ({
    password: row.pw_clear ?? '',
    description: row.desc ?? '',
    creatorUid: row.uid ?? '',
    creatorName: row.nickname ?? '',
    start: parseInteger(row.start, 0),
    end: parseInteger(row.end, 0),
    channelId: parseInteger(row.tcid, 0),
  }))
}

/** Unlike the passwords of servers and channels, these travel as they were typed: the server shows them in its list. */
export async function createTemporaryServerPassword(
  { service }: Session,
  { password, description, durationSeconds, channelId, channelPassword = '' }: CreateTemporaryServerPassword,
): Promise<void> {
  await service.requireConnectedClient().execCommand('servertemppasswordadd', {
    pw: password,
    desc: description,
    duration: durationSeconds,
    tcid: channelId,
    tcpw: channelPassword,
  })
}

export async function deleteTemporaryServerPassword({ service }: Session, password: string): Promise<void> {
  await service.requireConnectedClient().execCommand('servertemppassworddel', { pw: password })
}
