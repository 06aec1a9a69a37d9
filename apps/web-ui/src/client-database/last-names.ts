import { ASKED_AT_ONCE, sideBySide } from '@brondal/shared/side-by-side.ts'
import { useEffect, useState } from 'react'
import { useShownTab } from '../store/client-store.ts'

/** Each is a question to the server. */
const MOST_ASKED = 50

/** What people were last called, by the ids under which the server remembers them, as far as it tells. */
export function useLastNames(databaseIds: readonly number[]): ReadonlyMap<number, string> {
  const { ask } = useShownTab()
  const [names, setNames] = useState<ReadonlyMap<number, string>>(new Map())
  const wanted = databaseIds.slice(0, MOST_ASKED).join()
  useEffect(() => {
    let isWanted = true
    async function findName(clientDatabaseId: number) {
      if (!isWanted) return
      const entry = await ask('connection.getClientDbInfo', { clientDatabaseId }).catch(() => null)
      if (isWanted && entry?.nickname)
        setNames((known) => new Map(known).set(clientDatabaseId, entry.nickname))
    }
    sideBySide(wanted.split(',').filter(Boolean).map(Number), ASKED_AT_ONCE, findName)
    return () => {
      isWanted = false
    }
  }, [ask, wanted])
  return names
}

/** An id with the name beside it, as far as there is one. */
export const idWithName = (id: number, names: ReadonlyMap<number, string>): string =>
  names.has(id) ? `${id} (${names.get(id)})` : String(id)
