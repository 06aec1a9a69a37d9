import {
  codedError,
  PRIVILEGE_KEY_INVALID_ERROR,
  PRIVILEGE_KEY_INVALID_ERROR_ID,
} from '@brondal/shared/errors/error-codes.ts'
import type {
  CreatePrivilegeKeyRequest,
  EditPrivilegeKey,
  PrivilegeKeyAction,
  PrivilegeKeyEntry,
} from '@brondal/shared/privilege-keys/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { CHANGE_TIMEOUT_MS } from '../../protocol/command.ts'
import { commandErrorId } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { isTeamSpeakFlagSet, parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const ANSWER_MS = 12_000
const CHANNEL_GROUP = 1

export async function listPrivilegeKeys({ service }: Session): Promise<PrivilegeKeyEntry[]> {
  const options = { notifications: ['notifytokenlist'], timeoutMs: ANSWER_MS }
  const rows = await service.execCommandCollectingNotifies('tokenlist', {}, options)
  return rows.map(readKey).filter(({ token }) => token)
}

function readKey(row: NotifyRow): PrivilegeKeyEntry {
  const tokenId = parseInteger(row.token_id ?? row.tokenid, -1)
  return {
    token: (row.token ?? '').trim(),
    tokenId: tokenId < 0 ? undefined : tokenId,
    type: parseInteger(row.token_type ?? row.tokentype, 0),
    groupId: parseInteger(row.token_id1 ?? row.tokenid1, 0),
    channelId: parseInteger(row.token_id2 ?? row.tokenid2, 0),
    created: parseInteger(row.token_created ?? row.tokencreated, 0) || undefined,
    description: row.token_description ?? row.tokendescription ?? '',
  }
}

export async function createPrivilegeKey(
  { service }: Session,
  { type, groupId, channelId, description }: CreatePrivilegeKeyRequest,
): Promise<{ token: string }> {
  const values = {
    tokentype: type,
    tokenid1: groupId,
    tokenid2: type === CHANNEL_GROUP ? channelId : 0,
    tokendescription: description.trim(),
  }
  const options = { notifications: ['notifytokenadd'], timeoutMs: CHANGE_TIMEOUT_MS }
  const [row] = await service.execCommandCollectingNotifies('tokenadd', values, options)
  const token = row?.token?.trim()
  if (!token) throw new Failure('privilegeKeys.none')
  service.pushEvent(t('privilegeKeys.created'), 'info')
  return { token }
}

/** What a key does besides giving its group. */
export async function getPrivilegeKeyActions(
  { service }: Session,
  token: string,
): Promise<PrivilegeKeyAction[]> {
  const options = { notifications: ['notifytokenactions'], timeoutMs: ANSWER_MS }
  const rows = await service.execCommandCollectingNotifies('tokenactionlist', { token }, options)
  return rows.map(readAction).filter(({ actionId }) => actionId > 0)
}

function readAction(row: NotifyRow): PrivilegeKeyAction {
  return {
    actionId: parseInteger(row.action_id, 0),
    type: parseInteger(row.action_type, 0),
    id1: parseInteger(row.action_id1, 0),
    id2: parseInteger(row.action_id2, 0),
    text: row.action_text ?? '',
  }
}

export async function editPrivilegeKey(
  { service }: Session,
  { token, description, deleteActionIds }: EditPrivilegeKey,
): Promise<void> {
  const client = service.requireConnectedClient()
  // Each action to delete is a row of its own.
  await client.execCommand('tokenedit', [
    { token, token_description: description },
    ...deleteActionIds.map((id) => ({ action_id: id })),
  ])
  service.pushEvent(t('privilegeKeys.edited'), 'info')
}

export async function usePrivilegeKey({ service }: Session, token: string): Promise<void> {
  const client = service.requireConnectedClient()
  try {
    await client.execCommand('tokenuse', { token })
  } catch (error) {
    throw privilegeKeyUseError(error)
  }
  service.pushEvent(t('privilegeKeys.used'), 'info')
}

/** A new server asks people for its key until it has one. */
export function tellOfAdministrator({ broadcast }: Session, row: NotifyRow): void {
  const { virtualserver_ask_for_privilegekey: asks } = row
  if (asks !== undefined) broadcast('connection.administratorTold', !isTeamSpeakFlagSet(asks))
}

const privilegeKeyUseError = (error: unknown): unknown =>
  commandErrorId(error) === PRIVILEGE_KEY_INVALID_ERROR_ID
    ? codedError(PRIVILEGE_KEY_INVALID_ERROR, '', { cause: error })
    : error

export async function deletePrivilegeKey({ service }: Session, token: string): Promise<void> {
  await service.requireConnectedClient().execCommand('tokendelete', { token })
  service.pushEvent(t('privilegeKeys.deleted'), 'info')
}
