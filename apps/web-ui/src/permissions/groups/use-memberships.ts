import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { ASKED_AT_ONCE, sideBySide } from '@brondal/shared/side-by-side.ts'
import { useEffect, useState } from 'react'
import type { AskTab } from '../../bridge/brondal.ts'
import { t } from '../../i18n/language.ts'

/** Each group takes a question of its own, and servers bear only so many. */
const MOST_ASKED = 80

type PersonIds = { clientDatabaseId: number | null; clientId: number | null }

type Memberships = {
  clientDatabaseId?: number
  groups: PermissionGroup[]
  /** Whether the person is in a group, by its id. Without an entry nobody has said so yet. */
  isMember: ReadonlyMap<number, boolean>
  /** The groups that still wait for the server. */
  waiting: ReadonlySet<number>
  error: string
}

/** The server groups, and in which of them somebody is. */
export function useMemberships(ask: AskTab, { clientDatabaseId, clientId }: PersonIds) {
  const [state, setState] = useState<Memberships>({
    groups: [],
    isMember: new Map(),
    waiting: new Set(),
    error: '',
  })
  const change = (changes: Partial<Memberships>) => setState((before) => ({ ...before, ...changes }))
  const settle = (groupId: number, isMember?: boolean) =>
    setState((before) => ({
      ...before,
      isMember: isMember === undefined ? before.isMember : new Map(before.isMember).set(groupId, isMember),
      waiting: new Set([...before.waiting].filter((id) => id !== groupId)),
    }))

  useEffect(() => {
    let isThere = true
    async function read() {
      const found =
        clientDatabaseId ??
        (clientId && (await ask('permissions.resolveClientDatabaseId', { clientId })).clientDatabaseId)
      if (!found) throw new Error(t('serverGroups.noDbId'))
      const groups = await ask('permissions.listGroups', { target: 'server', live: true })
      const asked = groups.slice(0, MOST_ASKED).map(({ id }) => id)
      if (isThere) change({ clientDatabaseId: found, groups, waiting: new Set(asked) })
      await sideBySide(asked, ASKED_AT_ONCE, async (groupId) => {
        if (!isThere) return
        const members = await ask('permissions.listGroupClients', { groupId }).catch((failure) => {
          change({ error: errorText(failure) })
          return undefined
        })
        settle(
          groupId,
          members?.some((member) => member.clientDatabaseId === found),
        )
      })
    }
    read().catch((failure) => isThere && change({ error: errorText(failure) }))
    return () => {
      isThere = false
    }
  }, [ask, clientDatabaseId, clientId])

  /** The box shows the new state once the server has taken it. */
  async function toggle(groupId: number) {
    const { clientDatabaseId, isMember, waiting } = state
    if (!clientDatabaseId || waiting.has(groupId)) return
    const joins = !isMember.get(groupId)
    // Others may have their answers by now: people are asked before they leave a group of their own.
    setState((before) => ({ ...before, waiting: new Set(before.waiting).add(groupId), error: '' }))
    try {
      const operation = joins ? 'permissions.addGroupClient' : 'permissions.removeGroupClient'
      await ask(operation, { groupId, clientDatabaseId })
      settle(groupId, joins)
    } catch (failure) {
      settle(groupId)
      change({ error: errorText(failure) })
    }
  }

  return { ...state, toggle }
}
