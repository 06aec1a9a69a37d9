import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { isFolder } from './entries.ts'
import type { UseFileBrowser } from './file-browser.ts'
import { NameField } from './NameField.tsx'

/** What an entry is called, or the field in which it gets another name. */
export function EntryName({ entry, useBrowser }: { entry: ChannelFileEntry; useBrowser: UseFileBrowser }) {
  const isRenamed = useBrowser(({ field }) => field === entry)
  return isRenamed ? (
    <RenameField entry={entry} useBrowser={useBrowser} />
  ) : (
    <span className="name">{entry.name}</span>
  )
}

function RenameField({ entry, useBrowser }: { entry: ChannelFileEntry; useBrowser: UseFileBrowser }) {
  const t = useT()
  const { name: oldName } = entry
  const [name, setName] = useState(oldName)
  const isBusy = useBrowser((state) => state.isBusy)
  const ending = isFolder(entry) ? -1 : oldName.lastIndexOf('.')

  const rename = () => {
    // It loses the focus once more when it goes.
    const { field, rename } = useBrowser.getState()
    if (field === entry) rename(entry, name)
  }
  return (
    <NameField
      label={t('channelFiles.newNamePlaceholder')}
      name={name}
      selected={ending > 0 ? ending : oldName.length}
      isBusy={isBusy}
      onChange={setName}
      onEnter={rename}
      onLeave={rename}
      onCancel={() => useBrowser.getState().openField(null)}
    />
  )
}
