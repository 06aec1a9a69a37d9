import { type DragEvent, type ReactNode, type Ref, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { FileBrowserIcon } from './FileBrowserIcon.tsx'
import type { UseFileBrowser } from './file-browser.ts'

/** People drop files here to share them. */
export function DropZone({
  ref,
  useBrowser,
  children,
}: {
  ref: Ref<HTMLElement>
  useBrowser: UseFileBrowser
  children: ReactNode
}) {
  const t = useT()
  const [isOver, setOver] = useState(false)
  const { isPicking, uploadDropped } = useBrowser.getState()

  function drag(event: DragEvent) {
    if (useBrowser.getState().isBusy || isPicking || !event.dataTransfer.types.includes('Files')) return
    event.preventDefault()
    event.dataTransfer.dropEffect = 'copy'
    setOver(true)
  }

  return (
    <section
      ref={ref}
      aria-label={isPicking ? undefined : t('channelFiles.dropOverlay')}
      onDragEnter={drag}
      onDragOver={drag}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false)
      }}
      onDrop={(event) => {
        event.preventDefault()
        setOver(false)
        if (!isPicking) uploadDropped([...event.dataTransfer.files])
      }}
    >
      {children}
      {isOver && (
        <div className="drop-overlay">
          <FileBrowserIcon name="upload" size={36} />
          {t('channelFiles.dropOverlay')}
        </div>
      )}
    </section>
  )
}
