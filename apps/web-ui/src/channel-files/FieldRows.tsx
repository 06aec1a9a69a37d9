import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { FileBrowserIcon } from './FileBrowserIcon.tsx'
import type { UseFileBrowser } from './file-browser.ts'
import { NameField } from './NameField.tsx'

export function SearchRow({ useBrowser, onLeave }: { useBrowser: UseFileBrowser; onLeave(): void }) {
  const t = useT()
  const query = useBrowser((state) => state.query)
  const { openField } = useBrowser.getState()
  return (
    <div className="field-row">
      <FileBrowserIcon name="search" />
      <input
        type="search"
        // biome-ignore lint/a11y/noAutofocus: people have opened it to type.
        autoFocus
        aria-label={t('channelFiles.searchTitle')}
        placeholder={t('common.search')}
        value={query}
        onChange={({ target }) => useBrowser.setState({ query: target.value })}
        onKeyDown={(event) => {
          const { key } = event
          if (key === 'Escape') {
            // Elsewhere, it closes the window.
            event.preventDefault()
            useBrowser.setState({ query: '' })
            openField(null)
          }
          if (key === 'Escape' || key === 'Enter') onLeave()
        }}
      />
    </div>
  )
}

export function NewFolderRow({ useBrowser }: { useBrowser: UseFileBrowser }) {
  const t = useT()
  const isBusy = useBrowser((state) => state.isBusy)
  const [name, setName] = useState(t('channelFiles.newFolder'))
  const { createFolder, openField } = useBrowser.getState()
  const cancel = () => openField(null)
  return (
    <div className="field-row">
      <FileBrowserIcon name="folderPlus" />
      <NameField
        label={t('channelFiles.folderNamePlaceholder')}
        name={name}
        isBusy={isBusy}
        onChange={setName}
        onEnter={() => createFolder(name)}
        onCancel={cancel}
      />
      <button
        type="button"
        className="primary"
        disabled={isBusy || !name.trim()}
        onClick={() => createFolder(name)}
      >
        {t('common.create')}
      </button>
      <button type="button" disabled={isBusy} onClick={cancel}>
        {t('common.cancel')}
      </button>
    </div>
  )
}
