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
    async function findNames() {
      for (const clientDatabaseId of wanted.split(',').filter(Boolean).map(Number)) {
        const entry = await ask('connection.getClientDbInfo', { clientDatabaseId }).catch(() => null)
        if (!isWanted) return
        if (entry?.nickname) setNames((known) => new Map(known).set(clientDatabaseId, entry.nickname))
      }
    }
    findNames()
    return () => {
      isWanted = false
    }
  }, [ask, wanted])
  return names
}

/** An id with the name beside it, as far as there is one. */
export const idWithName = (id: number, names: ReadonlyMap<number, string>): string =>
  names.has(id) ? `${id} (${names.get(id)})` : String(id)
