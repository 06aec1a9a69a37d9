/*
 * Draws a table with the value that each power requires of everybody and, beside it, the one given
 * to a single person. Reading and writing go through `usePowers` and the `powers` passed in, so
 * the same view serves bots and playlists. The search field, a person chosen from the list and the
 * refresh button all lead to `search`, whose answer replaces both columns. What is typed and who
 * is shown are kept apart: changes and refreshes concern the person shown, whatever stands in the
 * field.
 */
import { useState } from 'react'
import { idWithName, useLastNames } from '../../client-database/last-names.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { PermissionValueInput } from './PermissionValueInput.tsx'
import type { PowerRow, Powers } from './powers.ts'
import { usePowers } from './use-powers.ts'

/** Who may do what with a playlist, and with the bot that plays it. */
export function PowersView({ powers }: { powers: Powers }) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const { shown, people, isLoading, error, search, apply, list, hidePeople } = usePowers(powers)
  const person = shown?.person
  // An open list decides whose names are looked up; without one it is the person shown, if there
  // is one.
  const names = useLastNames(people ?? (person ? [person.id] : []))

  // Searches by database id, as if it had been typed. Text made of digits is taken as an id and
  // not compared with nicknames, so people who aren't in the channel tree can be chosen too.
  function choose(id: number) {
    setTyped(String(id))
    hidePeople()
    search(String(id))
  }

  // Some rows have no permission to edit, and the person's column stays empty until somebody is
  // shown. A change made there carries that person's database id; one in the general column
  // carries none.
  const cell = (name: string | undefined, row: PowerRow, ofPerson = false) => {
    if (!name || (ofPerson && !person)) return null
    // A permission missing from these values gives undefined, which means an empty field and not
    // 0.
    const values = ofPerson ? person?.values : shown?.general
    return (
      <PermissionValueInput
        label={t(row.title)}
        value={values?.[name]}
        disabled={!shown || isLoading}
        onApply={(value) =>
          apply({ permission: name, value, ...(ofPerson && { clientDatabaseId: person?.id }) })
        }
      />
    )
  }

  return (
    <>
      <div className="person-search">
        <label>
          {t('duradAro.perm.searchClient')}
          <input
            value={typed}
            placeholder={t('duradAro.perm.searchPlaceholder')}
            spellCheck={false}
            onChange={({ target }) => setTyped(target.value)}
            onKeyDown={(event) => {
              // Without stopping it, Enter would bubble up to the dialog's `leaveField`, which
              // takes the focus from the input.
              if (event.key !== 'Enter') return
              // People may go on typing.
              event.stopPropagation()
              search(typed)
            }}
          />
        </label>
        <button type="button" onClick={() => search(typed)}>
          {t('duradAro.search')}
        </button>
        <button type="button" onClick={list}>
          {t('duradAro.listClients')}
        </button>
      </div>
      {people && (
        <div className="people-with-powers">
          {people.map((id) => (
            <button key={id} type="button" onClick={() => choose(id)}>
              #{idWithName(id, names)}
            </button>
          ))}
          {people.length === 0 && <p className="muted">{t('duradAro.noClientsWithPermissions')}</p>}
        </div>
      )}
      <div className="powers">
        <table>
          <thead>
            <tr>
              <th>{t('duradAro.perm.permissionColumn')}</th>
              <th>{t('duradAro.perm.requiredValue')}</th>
              <th role={person ? undefined : 'cell'}>
                {person && t('duradAro.perm.clientColumn', { id: idWithName(person.id, names) })}
              </th>
            </tr>
          </thead>
          <tbody>
            {powers.rows.map((row) =>
              row.isHeading ? (
                <tr key={row.title}>
                  <th colSpan={3} scope="rowgroup">
                    {t(row.title)}
                  </th>
                </tr>
              ) : (
                <tr key={row.title}>
                  <td>{t(row.title)}</td>
                  <td>{cell(row.needed, row)}</td>
                  <td>{cell(row.given, row, true)}</td>
                </tr>
              ),
            )}
          </tbody>
        </table>
      </div>
      <footer>
        <ErrorMessage>{error}</ErrorMessage>
        <button type="button" disabled={isLoading} onClick={() => search(String(person?.id ?? ''))}>
          {t('common.refresh')}
        </button>
      </footer>
    </>
  )
}
