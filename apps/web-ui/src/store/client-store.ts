import { combine } from '@brondal/shared/subjects/combine.ts'
import { useState } from 'react'
import { create } from 'zustand'
import { addSettings } from '../settings/settings.ts'
import { createActiveTab, createActiveTabEvents, type TabFollowers } from './active-tab.ts'
import type { AllSettings, AllSubjects, ClientStore, Stores } from './all-subjects.ts'
import { createBootstrap } from './bootstrap.ts'
import {
  closeConnectionDialogs,
  collectDialogs,
  createDialogEvents,
  createDialogs,
  type Dialogs,
} from './dialogs.ts'
import { followClients } from './follow-clients.ts'
import type { ServerTab } from './server-tab.ts'
import type { GetClientState, SetClientState, Subject } from './subject.ts'

let subjects: Subject<object, never>[]
export let DIALOGS: Dialogs
/** What this window knows of the servers, and all that people can do there. */
export let useClientStore: ReturnType<typeof createClientStore>

/** Whoever starts a page hands over all subjects, before anything is drawn or any setting is read. */
export function openClientStore(all: AllSubjects['list']): void {
  subjects = Object.values(all) as unknown as typeof subjects
  addSettings(combine(subjects.map(({ settings = {} }) => settings) as unknown as AllSettings))
  DIALOGS = collectDialogs(subjects)
  useClientStore = createClientStore()
}

/** Every window has a store of its own. */
export function createClientStore() {
  const store = create<ClientStore>()((set, get) => {
    const followers = tabFollowers(set, get)
    return {
      ...createActiveTab(set, get, followers),
      ...createDialogs(set, DIALOGS),
      ...createBootstrap(set, get, subjects, [
        () => createActiveTabEvents(set, get, followers),
        () => createDialogEvents(set, DIALOGS),
      ]),
      ...combineStores(set, get),
    }
  })
  followClients(store, (changes) => {
    for (const { clientsChanged } of subjects) clientsChanged?.(changes, store.setState, store.getState)
  })
  return store
}

/** Two subjects that claim the same field do not compile. */
const combineStores = (set: SetClientState, get: GetClientState) =>
  combine(subjects.map(({ store }) => store?.(set, get) ?? {}) as unknown as Stores)

function tabFollowers(set: SetClientState, get: GetClientState): TabFollowers {
  const fieldsOf = (read: (subject: Subject<object, never>) => object | undefined) =>
    Object.assign({}, ...subjects.map(read))
  return {
    tabChosen: (before, connectionId) => ({
      ...closeConnectionDialogs(DIALOGS),
      ...fieldsOf(({ tabChosen }) => tabChosen?.(before, connectionId)),
    }),
    tabRead: (state) => fieldsOf(({ tabRead }) => tabRead?.(state)),
    connected() {
      for (const { connected } of subjects) connected?.(set, get)
    },
    async loadRest() {
      await Promise.all(subjects.map(({ tabShown }) => tabShown?.(set, get)))
    },
  }
}

/** For views: the tab that was shown when they appeared. They act on this one for as long as they are there. */
export const useShownTab = (): ServerTab => useState(useClientStore.getState().shownTab)[0]
