/*
 * Draws the toolbar, the table and the footer of the chosen tab. The search text and the checkbox
 * for assigned permissions are local state; `Values` combines them with the tab and a stored
 * setting into one predicate, `isWanted`. It goes through `ValuesOrNote` to `PermissionTable`,
 * which gets the whole catalog beside it. While there is nothing to list, `ValuesOrNote` puts a
 * notice or an empty panel in place of the table. The rest comes from the editor store through
 * narrow selectors, so a state change that leaves their results alone causes no new render by
 * itself.
 */
import type { PermissionInfo } from '@brondal/shared/permissions/records.ts'
import { type ReactNode, useCallback, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useSetting, writeSetting } from '../../settings/settings.ts'
import type { UseEditor } from './editor.ts'
import { currentSubject, isGone, isLoadingGroups } from './editor-state.ts'
import { PermissionTable } from './PermissionTable.tsx'
import { isSenselessPermission } from './senseless.ts'
import { hasChannels, hasClient } from './subjects.ts'

const SHOW_ALL = 'brondal.settings.showAllPermissions'

/** The permissions of whatever is chosen, and which of them people want to see. */
export function Values({ useEditor, tools }: { useEditor: UseEditor; tools: ReactNode }) {
  const t = useT()
  const tab = useEditor((state) => state.tab)
  const isBusy = useEditor((state) => state.isBusy)
  const error = useEditor((state) => state.error)
  const hasSubject = useEditor((state) => !!currentSubject(state))
  const [filter, setFilter] = useState('')
  const [isAssignedOnly, setAssignedOnly] = useState(false)
  const showsAll = useSetting(SHOW_ALL)
  // Reads the entries only while the box is ticked. Otherwise the selector yields undefined each
  // time, so an edited value does not give `isWanted` a new identity. With the box ticked and no
  // entries there, no permission passes.
  const assigned = useEditor(({ values }) => (isAssignedOnly ? values?.entries : undefined))

  const isWanted = useCallback(
    ({ name, description }: PermissionInfo) => {
      // A blank filter trims to nothing, which every string includes, so all names pass. ' Kick '
      // becomes 'kick' and finds `i_kick`.
      const needle = filter.trim().toLowerCase()
      return (
        (!isAssignedOnly || !!assigned?.has(name)) &&
        (showsAll || !isSenselessPermission(name, tab)) &&
        (name.toLowerCase().includes(needle) || description.toLowerCase().includes(needle))
      )
    },
    [filter, isAssignedOnly, assigned, showsAll, tab],
  )

  return (
    <section className="values">
      <div className="table-tools">
        <input
          type="search"
          aria-label={t('permissions.filter')}
          placeholder={t('permissions.filterPlaceholder')}
          value={filter}
          onChange={({ target }) => setFilter(target.value)}
        />
        <label className="check">
          <input
            type="checkbox"
            checked={isAssignedOnly}
            onChange={({ target }) => setAssignedOnly(target.checked)}
          />
          {t('permissions.assignedOnly')}
        </label>
        <label className="check" title={t('permissions.showAllTitle')}>
          <input
            type="checkbox"
            checked={showsAll}
            onChange={({ target }) => writeSetting(SHOW_ALL, target.checked)}
          />
          {t('permissions.showAll')}
        </label>
        {tools}
      </div>
      <ValuesOrNote useEditor={useEditor} isWanted={isWanted} />
      <footer>
        {/* Above, it would move the rows away from under the pointer. */}
        <ErrorMessage>{error}</ErrorMessage>
        <button type="button" disabled={isBusy || !hasSubject} onClick={useEditor.getState().refresh}>
          <SpriteIcon id="client-check_update" />
          {t('common.refresh')}
        </button>
      </footer>
    </section>
  )
}

function ValuesOrNote({
  useEditor,
  isWanted,
}: {
  useEditor: UseEditor
  isWanted(permission: PermissionInfo): boolean
}) {
  const t = useT()
  const catalog = useEditor((state) => state.catalog)
  const isOfChannel = useEditor(({ tab }) => hasChannels(tab))
  // While the list is still that of the other tab, a missing id proves nothing, so the notice
  // waits for the right list.
  const isDeleted = useEditor((state) => !isLoadingGroups(state) && isGone(state))
  const isNobodyChosen = useEditor(({ tab, clientDatabaseId }) => hasClient(tab) && !clientDatabaseId)
  /** Those of the subject before stay to be seen until the next ones are there. */
  const hasValues = useEditor(
    (state) => !!state.values?.entries && (!!currentSubject(state) || isLoadingGroups(state)),
  )
  if (isNobodyChosen) return <p className="notice panel">{t('permissions.selectLeft')}</p>
  if (isDeleted) {
    // `isGone` looks at the channel on tabs that have channels and at the group on the others, so
    // the same question picks the text.
    const note = t(isOfChannel ? 'serverError.noSuchChannel' : 'serverError.noSuchGroup')
    return <p className="notice panel">{note}</p>
  }
  // The panel also stays empty when the server has refused the values: they then have a key but no
  // entries.
  if (!catalog || !hasValues) return <div className="panel" />
  return <PermissionTable useEditor={useEditor} rows={catalog} isWanted={isWanted} />
}
