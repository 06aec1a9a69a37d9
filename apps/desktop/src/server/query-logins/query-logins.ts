import type { QueryLoginCredentials, QueryLoginEntry } from '@brondal/shared/query-logins/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { CHANGE_TIMEOUT_MS, type CommandValues } from '../../protocol/command.ts'
import { commandErrorId, ERROR_INSUFFICIENT_PERMISSIONS, errorMessage } from '../../protocol/errors.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const ANSWER_MS = 12_000
const ERROR_QUERY_ALREADY_EXISTS = 4609

/** The logins for tools that speak the server's query interface. */
export async function listQueries({ service }: Session): Promise<QueryLoginEntry[]> {
  const rows = await service
    .execCommandCollectingNotifies(
      'querylist',
      {},
      { notifications: ['notifyquerylist', '=client_login_name'], timeoutMs: ANSWER_MS },
    )
    .catch((error) => {
      throw queryCommandError(error, 'list')
    })
  return rows
    .map((row) => ({
      username: row.client_login_name ?? row.username ?? '',
      uniqueId: row.client_unique_identifier || undefined,
      boundedServer: parseInteger(row.client_bound_server, 0) || undefined,
    }))
    .filter(({ username }) => username)
}

/** Answers the password as well, which the server tells only this once. Nothing here keeps or logs it. */
export async function createQuery(session: Session, givenName: string): Promise<QueryLoginCredentials> {
  const username = givenName.trim()
  if (username.length < 3 || username.length > 64) throw new Failure('queryManage.invalidUsername')
  session.service.requireConnectedClient()
  const failures: unknown[] = []
  for (const values of await formsOfCreate(session, username)) {
    try {
      const password = await createWith(session, values)
      session.service.pushEvent(t('queryLogins.created', { name: username }), 'info')
      return { username, password }
    } catch (error) {
      failures.push(error)
      if (commandErrorId(error) !== ERROR_INSUFFICIENT_PERMISSIONS) break
    }
  }
  throw queryCommandError(tellingFailure(failures), 'create', username)
}

/**
 * With and without the own database id, the same login comes about. Servers may ask for another permission for each: the
 * form that is likely to pass goes first.
 */
async function formsOfCreate(session: Session, username: string): Promise<CommandValues[]> {
  const plain = { client_login_name: username }
  const databaseId = await resolveOwnDatabaseId(session)
  if (!databaseId) return [plain]
  const bound = { ...plain, cldbid: databaseId }
  const isForAll = session.service.hasNeededPermission('b_client_query_create')
  return isForAll ? [bound, plain] : [plain, bound]
}

async function createWith({ service }: Session, values: CommandValues): Promise<string> {
  const rows = await service.execCommandCollectingNotifies('querycreate', values, {
    notifications: ['notifyquerycreated', '=client_login_password'],
    timeoutMs: CHANGE_TIMEOUT_MS,
    // So a server answers a wrong database id.
    swallowEmpty: false,
  })
  const password = rows.find((row) => row.client_login_password)?.client_login_password
  if (!password) throw new Failure('queryManage.error.noPassword')
  return password
}

/** After a refusal for a missing permission, what the server says to the other form of the command explains nothing. */
function tellingFailure(failures: unknown[]): unknown {
  const first = failures[0]
  const last = failures.at(-1)
  const isMissingFirst = commandErrorId(first) === ERROR_INSUFFICIENT_PERMISSIONS
  return isMissingFirst && commandErrorId(last) !== 0 ? first : last
}

/** 0 when nobody tells it. */
async function resolveOwnDatabaseId({ model, service }: Session): Promise<number> {
  const ownId = service.ownClientId()
  const known = parseInteger(model.clientProperties.get(ownId)?.client_database_id, 0)
  if (known > 0) return known
  const rows = await service
    .execCommandCollectingNotifies('whoami', {}, { notifications: ['=client_database_id'], timeoutMs: 5_000 })
    .catch(() => [])
  const own = rows.find(({ client_id }) => client_id === String(ownId))
  return parseInteger(own?.client_database_id, 0)
}

export async function deleteQuery({ service }: Session, username: string): Promise<void> {
  const client = service.requireConnectedClient()
  try {
    await client.execCommand('querydelete', { client_login_name: username })
  } catch (error) {
    throw queryCommandError(error, 'delete')
  }
  service.pushEvent(t('queryLogins.deleted', { name: username }), 'info')
}

const FORBIDDEN = {
  list: 'queryManage.error.listPermission',
  create: 'queryManage.error.createPermission',
  delete: 'queryManage.error.deletePermission',
} as const

/** The failure as people read it: which permission they lack, or that the name is taken. */
function queryCommandError(error: unknown, action: keyof typeof FORBIDDEN, name = ''): unknown {
  const id = commandErrorId(error)
  if (id === ERROR_INSUFFICIENT_PERMISSIONS) {
    const { failedPermId } = Object(error)
    console.warn(`[query] ${action} denied by server`, failedPermId, errorMessage(error))
    return new Failure(FORBIDDEN[action], undefined, { cause: error })
  }
  if (action === 'create' && id === ERROR_QUERY_ALREADY_EXISTS)
    return new Failure('queryManage.error.alreadyExists', { name }, { cause: error })
  return error
}
