import type { Combined } from '@brondal/shared/subjects/combine.ts'
import type { ActiveTabStore } from './active-tab.ts'
import type { BootstrapStore } from './bootstrap.ts'
import type { DialogStore } from './dialogs.ts'
import type { OwnOf, SettingsOf, TargetsOf } from './subject.ts'

/** `subjects.ts` enters its list here: what lies below it knows the whole store, and imports no subject. */
// biome-ignore lint/suspicious/noEmptyInterface: it is only empty as seen from here.
export interface AllSubjects {}

type Subjects = AllSubjects['list']
export type Stores = { [Name in keyof Subjects]: OwnOf<Subjects[Name]> }

export type AllSettings = { [Name in keyof Subjects]: SettingsOf<Subjects[Name]> }

/** What each dialog is opened with, by its field of the store. */
export type DialogTargets = Combined<{ [Name in keyof Subjects]: TargetsOf<Subjects[Name]> }>

/** What a window knows, and all that people can do there. */
export type ClientStore = ActiveTabStore & BootstrapStore & DialogStore & Combined<Stores>
