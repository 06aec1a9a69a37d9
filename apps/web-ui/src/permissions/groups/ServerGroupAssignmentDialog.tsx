import { useState } from 'react'
import { SmallWindow } from '../../dialogs/SmallWindow.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { routeParameters } from '../../page/window-route.ts'
import { useShownTab } from '../../store/client-store.ts'
import { positiveInteger } from '../../store/walk-tree.ts'
import { Table } from '../../table/Table.tsx'
import { GroupIcon } from '../GroupIcon.tsx'
import { confirmLeavingOwnGroup } from './own-group.ts'
import { useMemberships } from './use-memberships.ts'

/** The server groups of one person, to tick and untick. */
export function ServerGroupAssignmentDialog() {
  const t = useT()
  const { ask } = useShownTab()
  const [person] = useState(readPerson)
  const { groups, isMember, waiting, error, toggle } = useMemberships(ask, person)
  const title = t('serverGroups.title')

  return (
    <SmallWindow title={title}>
      <h1>{person.nickname ? t('serverGroups.titleWithNick', { name: person.nickname }) : title}</h1>
      {person.isSelf && (
        <div role="alert">
          <h2 className="warn">{t('serverGroups.selfWarningTitle')}</h2>
          <p>{t('serverGroups.selfWarningBody')}</p>
        </div>
      )}
      <Table
        label={title}
        columns={[
          {
            id: 'group',
            title,
            cell: ({ id, name, iconId }) => (
              <GroupBox
                name={`${name} (${id})`}
                iconId={iconId}
                isMember={isMember.get(id)}
                isWaiting={waiting.has(id)}
                onToggle={async () => {
                  const isLeaving = person.isSelf && isMember.get(id)
                  if (!isLeaving || (await confirmLeavingOwnGroup(name))) toggle(id)
                }}
              />
            ),
          },
        ]}
        rows={groups}
        keyOf={({ id }) => id}
        note={!error && t('serverGroups.empty')}
      />
      {/* Above, it would move the boxes away from under the pointer. */}
      <ErrorMessage>{error}</ErrorMessage>
    </SmallWindow>
  )
}

function readPerson() {
  const address = routeParameters()
  return {
    clientId: positiveInteger(address.get('clientId')),
    clientDatabaseId: positiveInteger(address.get('clientDatabaseId')),
    nickname: address.get('nickname')?.trim(),
    isSelf: address.get('isSelf') === '1',
  }
}

/** A dash stands where the server has not said whether somebody is in the group. */
function GroupBox({
  name,
  iconId,
  isMember,
  isWaiting,
  onToggle,
}: {
  name: string
  iconId: number
  isMember: boolean | undefined
  isWaiting: boolean
  onToggle(): void
}) {
  return (
    <label className="check">
      <input
        type="checkbox"
        ref={(box) => {
          if (box) box.indeterminate = isMember === undefined
        }}
        checked={isMember ?? false}
        // Disabled, it would lose the keyboard.
        aria-disabled={isWaiting}
        onChange={onToggle}
      />
      <GroupIcon iconId={iconId} />
      {name}
    </label>
  )
}
