import type { ComponentProps } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import './tool-frame.css'
import type { AdminToolRequest } from './request.ts'

/**
 * The frame that all administration tools share. `about` names the person whom the tool shows, and `error` says why its
 * list is not what it should be.
 */
export function ToolFrame({
  mode,
  about,
  error,
  children,
  ...dialog
}: { mode: AdminToolRequest['mode']; about?: string; error?: string } & Omit<
  ComponentProps<typeof ModalDialog>,
  'title' | 'icon'
>) {
  const t = useT()
  const title = t(`adminTools.${mode}`)
  return (
    <ModalDialog title={about ? `${title} — ${about}` : title} icon="client-permission_overview" {...dialog}>
      <ErrorMessage>{error}</ErrorMessage>
      {children}
    </ModalDialog>
  )
}
