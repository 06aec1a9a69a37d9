/*
 * Lists the contacts in a table and takes people who are dragged in from the channel tree. A drop
 * carries a node id, which is looked up in the current tree; the client found there goes to
 * addFromTreeNode, and the id that comes back is selected through onSelect. The rows are shown in
 * the order in which they are handed in, and the selection belongs to the caller.
 */
import { type DragEvent, useMemo, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { findClient } from '../store/walk-tree.ts'
import { type Column, Table } from '../table/Table.tsx'
import { addFromTreeNode } from './add-contact.ts'
import { STATUS_TEXTS } from './ContactChoices.tsx'
import { CLIENT_DRAG } from './client-drag.ts'
import type { Contact } from './contact.ts'
import type { ContactStatus } from './defaults.ts'
import { contactListLabel } from './display-name.ts'
import { formatLastSeen } from './last-seen.ts'

const STATUS_ICONS: Record<ContactStatus, string> = {
  friend: 'client-add_friend',
  blocked: 'client-add_foe',
  acquaintance: 'client-contact',
}

/** All contacts. People who are dropped here become one. */
export function ContactList({
  contacts,
  selectedId,
  onSelect,
}: {
  contacts: Contact[]
  selectedId?: string
  onSelect(uniqueId: string): void
}) {
  const t = useT()
  const { isOver, handlers } = useClientDrop(onSelect)
  const columns = useColumns()
  return (
    <div className={isOver ? 'contact-list drop-here' : 'contact-list'} {...handlers}>
      <p className="muted">{t('contacts.dropHint')}</p>
      <Table
        label={t('menu.self.contacts')}
        columns={columns}
        rows={contacts}
        keyOf={({ uniqueId }) => uniqueId}
        note={t('contacts.emptyList')}
        selected={selectedId}
        onSelect={({ uniqueId }) => onSelect(uniqueId)}
      />
    </div>
  )
}

function useColumns(): Column<Contact>[] {
  const t = useT()
  // The columns stay the same array until the language function changes, so the table does not get
  // new ones with each drawing.
  return useMemo(
    () => [
      {
        id: 'name',
        title: t('contacts.column.name'),
        cell: (contact) => (
          <>
            <SpriteIcon id={STATUS_ICONS[contact.status]} title={t(STATUS_TEXTS[contact.status])} />
            <span className="beside-icon" title={contactListLabel(contact)}>
              {contactListLabel(contact)}
            </span>
          </>
        ),
      },
      {
        id: 'lastSeen',
        title: t('contacts.column.lastSeen'),
        width: 'minmax(7em, 1.2fr)',
        cell: (contact) => <span title={formatLastSeen(contact)}>{formatLastSeen(contact)}</span>,
      },
    ],
    [t],
  )
}

/**
 * Keeps whether a fitting drag is over the list, and gives the handlers to spread on the element.
 * `onAdded` also runs for somebody who was a contact already, so dropping them again selects them.
 */
function useClientDrop(onAdded: (uniqueId: string) => void) {
  const [isOver, setOver] = useState(false)

  function hover(event: DragEvent) {
    // While something hovers, browsers reveal only the types of the data and not the data itself,
    // so this is all that can be checked before the drop.
    if (!event.dataTransfer.types.includes(CLIENT_DRAG)) return
    // An element accepts drops only if the default of dragenter and dragover is prevented.
    event.preventDefault()
    event.dataTransfer.dropEffect = 'copy'
    setOver(true)
  }
  function drop(event: DragEvent) {
    setOver(false)
    const nodeId = readNodeId(event.dataTransfer.getData(CLIENT_DRAG))
    const client = findClient(useClientStore.getState().tree, ({ id }) => id === nodeId)
    // Unreadable data, a channel or somebody who has left in the meantime ends here, and the event
    // keeps its default.
    if (!client) return
    event.preventDefault()
    const uniqueId = addFromTreeNode(client)
    // There is no id for oneself or for a client without a unique id, and then the selection
    // stays.
    if (uniqueId) onAdded(uniqueId)
  }
  return {
    isOver,
    handlers: {
      onDragEnter: hover,
      onDragOver: hover,
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        // The event also bubbles up when the pointer moves between children of the list. Only when
        // the element entered next lies outside has the drag really left.
        if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false)
      },
      onDrop: drop,
    },
  }
}

function readNodeId(dragged: string): unknown {
  try {
    // Object() turns a parsed null into an empty object, so reading nodeId gives undefined instead
    // of throwing.
    return Object(JSON.parse(dragged)).nodeId
  } catch {
    return undefined
  }
}
