import type { ClientStore, DialogTargets } from './all-subjects.ts'
import type { Dialog, EventHandlers, SetClientState, Subject } from './subject.ts'

export type DialogField = keyof DialogTargets & keyof ClientStore
/** Menus may name the dialog of a subject that is still to come. As soon as that exists, the target has to fit it. */
type TargetOf<Field> = Field extends DialogField ? DialogTargets[Field] : unknown

export type DialogStore = {
  openDialog<Field extends string>(field: Field, target: TargetOf<Field>): void
  closeDialog(field: DialogField): void
  /** Menus leave out what has no dialog yet. */
  isDialogOffered(field: string): boolean
}

export type Dialogs = Record<DialogField, Dialog<unknown>>

export const collectDialogs = (subjects: Subject<object, never>[]): Dialogs =>
  Object.assign({}, ...subjects.map(({ dialogs }) => dialogs))

export function createDialogs(set: SetClientState, dialogs: Dialogs): DialogStore {
  return {
    ...closed(dialogs, () => true),
    openDialog(field, target) {
      if (Object.hasOwn(dialogs, field)) set({ [field]: target })
    },
    closeDialog: (field) => set({ [field]: null }),
    isDialogOffered: (field) => Object.hasOwn(dialogs, field),
  }
}

/** What was meant for somebody on a connection ends with it: after the next connect the same ids mean strangers. */
export const createDialogEvents = (set: SetClientState, dialogs: Dialogs): EventHandlers => ({
  'connection.stateChanged': ({ state }) => {
    if (state === 'connected') return
    set(closed(dialogs, ({ belongsTo }) => belongsTo === 'connection'))
    if (state !== 'reconnecting') set(closeConnectionDialogs(dialogs))
  },
})

export const closeConnectionDialogs = (dialogs: Dialogs) =>
  closed(dialogs, ({ belongsTo }) => belongsTo === 'connection' || belongsTo === 'person')

const closed = (dialogs: Dialogs, isMeant: (dialog: Dialog<unknown>) => boolean): Partial<ClientStore> =>
  Object.fromEntries(
    Object.entries(dialogs)
      .filter(([, dialog]) => isMeant(dialog))
      .map(([field]) => [field, null]),
  )
