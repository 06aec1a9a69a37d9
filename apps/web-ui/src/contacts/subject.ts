import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { isMainWindow } from '../page/window-route.ts'
import { json, record } from '../settings/kinds.ts'
import { onOpenRequest } from '../storage/open-request.ts'
import { newcomers } from '../store/client-changes.ts'
import type { GetClientState, Subject } from '../store/subject.ts'
import {
  clientIdOf,
  isOwnClient,
  treeClientNickname,
  treeClientUniqueId,
  walkTreeClients,
} from '../store/walk-tree.ts'
import { normalizeContactUniqueId, readContacts } from './contact.ts'
import { contactsByUniqueId, OPEN_CONTACTS, requestedContact, touchContactsFromTree } from './contacts.ts'
import { normalizeContactSettings } from './defaults.ts'

/** The contacts are written as a whole, and on a large server somebody comes or goes all the time. */
const NOTED_AFTER_MS = 10_000

/** Whom to choose. Otherwise it is the one who was chosen before. */
export type ContactsTarget = true | { uniqueId: string }

type ContactsStore = { chosenContactId: string }

const SETTINGS = {
  'brondal.contacts.v1': { ...json([], readContacts), changeEvent: 'brondal-contacts-changed' },
  'brondal.contacts.defaults.v1': {
    ...record(normalizeContactSettings),
    changeEvent: 'brondal-contacts-changed',
  },
}

export const contacts: Subject<ContactsStore, { contactsDialogOpen: ContactsTarget }, typeof SETTINGS> = {
  settings: SETTINGS,

  store: () => ({ chosenContactId: '' }),
  dialogs: {
    contactsDialogOpen: { load: async () => (await import('./ContactsDialog.tsx')).ContactsDialog },
  },

  clientsChanged(changes, _, get) {
    const people = newcomers(changes)
    muteIgnored(people, get)
    // Some only look in.
    noteSeen(people, get)
    if (changes.some(({ was, is }) => !was || !is)) noteContactsSoon(get)
  },

  started(_, get) {
    if (!isMainWindow()) return
    onOpenRequest(OPEN_CONTACTS, (record) => {
      const uniqueId = requestedContact(record)
      get().openDialog('contactsDialogOpen', uniqueId ? { uniqueId } : true)
    })
  },
}

function muteIgnored(people: TreeNode[], get: GetClientState) {
  const contacts = contactsByUniqueId()
  if (contacts.size === 0) return
  for (const node of people) {
    const uniqueId = treeClientUniqueId(node)
    const clientId = clientIdOf(node)
    if (!uniqueId || !clientId || isOwnClient(node)) continue
    const { ignore } = contacts.get(normalizeContactUniqueId(uniqueId)) ?? {}
    if (ignore?.mute && !get().clientAudio[clientId]?.muted)
      get().setClientLocalAudio(clientId, { muted: true }, uniqueId)
  }
}

let isNoting = false

function noteContactsSoon(get: GetClientState) {
  if (isNoting) return
  isNoting = true
  setTimeout(() => {
    isNoting = false
    const people: TreeNode[] = []
    walkTreeClients(get().tree, (node) => people.push(node))
    noteSeen(people, get)
  }, NOTED_AFTER_MS)
}

function noteSeen(people: TreeNode[], get: GetClientState) {
  const others = people.filter((node) => !isOwnClient(node))
  const seen = others.map((node) => ({
    uniqueId: treeClientUniqueId(node),
    nickname: treeClientNickname(node),
  }))
  if (seen.length > 0) touchContactsFromTree(seen, get().serverInfo?.name)
}
