/*
 * Shows the pending confirmation as a modal dialog and settles it with true or false. The id
 * serves as key too, so each question gets a fresh dialog and its own answer.
 */
import { settleConfirmation, usePendingConfirmation } from './confirm.ts'
import { ModalDialog } from './ModalDialog.tsx'

/** Draws what `askToConfirm` asks, once in every window. */
export function ConfirmDialogHost() {
  const pending = usePendingConfirmation()
  if (!pending) return null
  const { id, asked } = pending
  return (
    <ModalDialog
      key={id}
      title={asked.act}
      act={asked.act}
      isDangerous
      suggestsCancel={asked.suggestsCancel}
      onConfirm={() => settleConfirmation(id, true)}
      onClose={() => settleConfirmation(id, false)}
    >
      <p>{asked.question}</p>
    </ModalDialog>
  )
}
