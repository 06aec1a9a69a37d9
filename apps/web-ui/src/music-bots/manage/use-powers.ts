import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useClientStore } from '../../store/client-store.ts'
import { findClient, treeClientNickname } from '../../store/walk-tree.ts'
import type { PowerChange, Powers, ShownPowers } from './powers.ts'

/** The powers as the server has them. The person searched for last stays beside the general ones. */
export function usePowers({ read, change, listPeople }: Powers) {
  const [shown, setShown] = useState<ShownPowers>()
  const [people, setPeople] = useState<number[]>()
  const [isLoading, setLoading] = useState(true)
  const [error, setError] = useState('')
  const latest = useRef<object>(null)

  /** Of several questions, only the last one counts. */
  async function ask(question: () => Promise<void>, failed = '') {
    const asking = {}
    latest.current = asking
    setLoading(true)
    setError(failed)
    const failure = await question().then(() => '', errorText)
    if (latest.current !== asking) return
    if (failure) setError(failure)
    setLoading(false)
  }

  const search = (person: string, failed?: string) =>
    ask(async () => {
      const asking = latest.current
      const powers = await read(idOf(person.trim()))
      if (latest.current === asking) setShown(powers)
    }, failed)

  const begin = useEffectEvent(() => search(''))
  useEffect(() => void begin(), [])

  async function apply(wanted: PowerChange) {
    const person = String(wanted.clientDatabaseId ?? shown?.person?.id ?? '')
    setLoading(true)
    const failure = await change(wanted).then(() => '', errorText)
    // Also after a refusal: then people see again what holds.
    await search(person, failure)
  }

  return {
    shown,
    people,
    isLoading,
    error,
    search,
    apply,
    list: () => ask(async () => setPeople(await listPeople())),
    hidePeople: () => setPeople(undefined),
  }
}

/** The server knows ids only, and people know each other's names. */
function idOf(person: string): string {
  if (/^\d+$/.test(person)) return person
  const { tree } = useClientStore.getState()
  const named = findClient(
    tree,
    (client) => treeClientNickname(client).toLowerCase() === person.toLowerCase(),
  )
  return named?.meta?.uid ?? person
}
