/*
 * Keeps the client store and the stored contacts in step. Changes among clients lead to newcomers
 * being muted if their contact says so and noted as seen, while the whole tree is noted again
 * after a delay. Apart from that, the main window passes on whom to silence and whose pokes to
 * ignore, once at the start and again whenever the contacts change. Muting works on the clients of
 * the shown tree; the lists that are passed on hold unique ids and need no tree.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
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
import type { ContactsTarget } from './ContactsDialog.tsx'
import { type Contact, normalizeContactUniqueId, readContacts } from './contact.ts'
import {
  contactsByUniqueId,
  OPEN_CONTACTS,
  requestedContact,
  subscribeContactsChanged,
  touchContactsFromTree,
} from './contacts.ts'
import { isSilenced, normalizeContactSettings } from './defaults.ts'

/** The contacts are written as a whole, and on a large server somebody comes or goes all the time. */
const NOTED_AFTER_MS = 10_000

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
    // Only newcomers are muted, so somebody unmuted by hand stays audible until they leave and
    // come back.
    muteIgnored(people, get)
    // Some only look in.
    noteSeen(people, get)
    // A change that lacks one side is an arrival or a departure. Changes to somebody who stays,
    // such as a new flag, do not start a noting.
    if (changes.some(({ was, is }) => !was || !is)) noteContactsSoon(get)
  },

  started(_, get) {
    if (!isMainWindow()) return
    // The subscription reports later changes only, so what is already stored has to be told once
    // here.
    tellWhomToIgnore()
    subscribeContactsChanged(tellWhomToIgnore)
    onOpenRequest(OPEN_CONTACTS, (record) => {
      const uniqueId = requestedContact(record)
      get().openDialog('contactsDialogOpen', uniqueId ? { uniqueId } : true)
    })
  },
}

/** People are also heard, and poke, on servers whose tab nobody looks at. */
function tellWhomToIgnore() {
  const contacts = [...contactsByUniqueId().values()]
  const silent = contacts.filter(isSilenced)
  // Muting alone does not stop pokes, and ignored pokes do not silence a voice; a block puts a
  // contact on both lists.
  const poking = contacts.filter(({ ignore, status }) => ignore.poke || status === 'blocked')
  tell('voice.silenceContacts', silent)
  tell('app.ignorePokesOf', poking)
}

function tell(request: 'voice.silenceContacts' | 'app.ignorePokesOf', people: Contact[]) {
  const uniqueIds = people.map(({ uniqueId }) => uniqueId)
  // The full list is sent each time, even when empty, so a contact who was unblocked simply no
  // longer appears in it. A refused request is logged and not tried again.
  if (isServed(request)) brondalInvoke(request, uniqueIds).catch(console.error)
}

function muteIgnored(people: TreeNode[], get: GetClientState) {
  const contacts = contactsByUniqueId()
  if (contacts.size === 0) return
  for (const node of people) {
    const uniqueId = treeClientUniqueId(node)
    const clientId = clientIdOf(node)
    if (!uniqueId || !clientId || isOwnClient(node)) continue
    const contact = contacts.get(normalizeContactUniqueId(uniqueId))
    // Skips whoever is muted already, so no needless change is made to the store.
    if (contact && isSilenced(contact) && !get().clientAudio[clientId]?.muted)
      get().setClientLocalAudio(clientId, { muted: true }, uniqueId)
  }
}

/**
 * Shared by the whole module: at most one noting waits at a time.
 */
let isNoting = false

/**
 * The first call starts the wait and calls during it are dropped, not queued. With arrivals at 0,
 * 3 and 9 seconds there is one noting, at 10 seconds.
 */
function noteContactsSoon(get: GetClientState) {
  if (isNoting) return
  isNoting = true
  setTimeout(() => {
    isNoting = false
    const people: TreeNode[] = []
    // The tree is read when the time is up, so it holds whoever is there then, not whoever was
    // there when the wait began.
    walkTreeClients(get().tree, (node) => people.push(node))
    noteSeen(people, get)
  }, NOTED_AFTER_MS)
}

/**
 * People's own client is left out, and if nobody else remains, nothing is written.
 */
function noteSeen(people: TreeNode[], get: GetClientState) {
  const others = people.filter((node) => !isOwnClient(node))
  const seen = others.map((node) => ({
    uniqueId: treeClientUniqueId(node),
    nickname: treeClientNickname(node),
  }))
  if (seen.length > 0) touchContactsFromTree(seen, get().serverInfo?.name)
}
