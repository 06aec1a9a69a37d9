import { type ReactNode, useEffect, useRef, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import './reports.css'

type ReportStatus = { kind: 'pending' | 'success' | 'error'; message: string }

/** Where a report goes. Empty until that is known. */
export function useReportHost(report: 'problem' | 'feature'): string {
  const [host, setHost] = useState('')
  useEffect(() => {
    brondalInvoke('app.getReportHost', report).then(setHost, () => {})
  }, [report])
  return host
}

/**
 * The frame of what people write to us. It stays open when that is sent, and says what has become of it. `onSend`
 * answers what people read then, and what fails in it says why.
 */
export function ReportDialog({
  title,
  icon,
  texts,
  canSend,
  onSend,
  onClose,
  children,
}: {
  title: string
  icon: string
  texts: { privacy: string; privacyLink: string; send: string; sending: string }
  canSend: boolean
  onSend(): Promise<Omit<ReportStatus, 'kind'> & { kind: 'success' | 'error' }>
  onClose(): void
  children: ReactNode
}) {
  const [status, setStatus] = useState<ReportStatus>()
  const line = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    if (status) line.current!.scrollIntoView({ block: 'nearest' })
  }, [status])

  async function send() {
    setStatus({ kind: 'pending', message: texts.sending })
    setStatus(await onSend())
    return false
  }

  return (
    <ModalDialog
      title={title}
      icon={icon}
      width={640}
      canConfirm={canSend}
      buttons={
        // Disabled, it would lose the keyboard. What is wrong with a field is said in the language of the program.
        <button type="submit" className="primary" aria-disabled={!canSend} formNoValidate>
          {texts.send}
        </button>
      }
      onConfirm={send}
      onClose={onClose}
    >
      {children}
      <small className="muted">
        {texts.privacy}{' '}
        <a
          href="/datenschutz"
          data-only-shows
          onClick={(event) => {
            event.preventDefault()
            brondalInvoke('app.openPrivacyPage').catch(() => {})
          }}
        >
          {texts.privacyLink}
        </a>
      </small>
      <p ref={line} role="status" className={`report-status selectable ${status?.kind ?? ''}`}>
        {status?.message}
      </p>
    </ModalDialog>
  )
}
