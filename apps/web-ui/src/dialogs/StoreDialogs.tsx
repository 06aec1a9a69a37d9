import { type ComponentType, useCallback, useEffect, useRef, useState } from 'react'
import { t } from '../i18n/language.ts'
import { loadEarly, loadedEarly } from '../keyboard/loaded-early.tsx'
import { FaultBoundary } from '../page/FaultBoundary.tsx'
import { DIALOGS, useClientStore } from '../store/client-store.ts'
import type { DialogField } from '../store/dialogs.ts'
import type { DialogProps } from '../store/subject.ts'

type AnyDialog = ComponentType<DialogProps<unknown>>

const views = new Map<DialogField, AnyDialog>()

function viewOf(field: DialogField): AnyDialog {
  const view = views.get(field) ?? loadedEarly(() => DIALOGS[field].load().catch(notLoaded))
  views.set(field, view)
  return view
}

/** All of them, and whatever else people type into at once. */
export function loadDialogs(): Promise<void> {
  for (const field of Object.keys(DIALOGS) as DialogField[]) viewOf(field)
  return loadEarly()
}

/** An update may have replaced the files of the running application. The window goes on without this dialog. */
function notLoaded(error: unknown): AnyDialog {
  console.error(error)
  return FailedDialog
}

function FailedDialog({ onClose }: Pick<DialogProps<unknown>, 'onClose'>) {
  useEffect(() => {
    useClientStore.getState().pushLocalEvent(t('dialogs.notLoaded'), 'error')
    onClose()
  }, [onClose])
  return null
}

/** The dialogs that the store has open. */
export function StoreDialogs() {
  const serverNumber = useNumberOfServer()
  return (Object.keys(DIALOGS) as DialogField[]).map((field) => (
    <StoreDialog key={field} field={field} serverNumber={DIALOGS[field].belongsTo ? serverNumber : 0} />
  ))
}

function StoreDialog({ field, serverNumber }: { field: DialogField; serverNumber: number }) {
  const target: unknown = useClientStore((state) => state[field])
  const targetNumber = useNumberOf(target)
  if (target === null) return null
  // What people see, chose and typed is about this target alone.
  return <OpenDialog key={`${serverNumber} ${targetNumber}`} field={field} target={target} />
}

function OpenDialog({ field, target }: { field: DialogField; target: unknown }) {
  const isThere = useRef(true)
  useEffect(
    () => () => {
      isThere.current = false
    },
    [],
  )
  // Whoever has gone, or is about something else by now, closes nothing.
  const close = useCallback(() => {
    const { closeDialog, ...state } = useClientStore.getState()
    if (isThere.current && state[field] === target) closeDialog(field)
  }, [field, target])

  const Dialog = viewOf(field)
  return (
    <FaultBoundary instead={<FailedDialog onClose={close} />}>
      <Dialog target={target} onClose={close} />
    </FaultBoundary>
  )
}

/** Another number for each tab, and for another server in the same tab. It stays when a lost server comes back. */
function useNumberOfServer(): number {
  const connectionId = useClientStore((state) => state.activeConnectionId)
  const serverId = useClientStore(({ serverInfo }) => serverInfo?.uniqueId || serverInfo?.address)
  const [known, setKnown] = useState({ connectionId, serverId, number: 0 })
  const isSameTab = known.connectionId === connectionId
  if (isSameTab && (!serverId || serverId === known.serverId)) return known.number
  const isFirst = isSameTab && !known.serverId
  const next = { connectionId, serverId, number: known.number + (isFirst ? 0 : 1) }
  setKnown(next)
  return next.number
}

/** Another number for each target, also for one that looks the same. */
function useNumberOf(target: unknown): number {
  const [known, setKnown] = useState({ target, number: 0 })
  if (known.target === target) return known.number
  const next = { target, number: known.number + 1 }
  setKnown(next)
  return next.number
}
