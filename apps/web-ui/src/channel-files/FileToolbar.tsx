import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { useShallow } from 'zustand/react/shallow'
import { useT } from '../i18n/I18nProvider.tsx'
import { type FilesTarget, isEntry } from './browser-state.ts'
import { ChannelChoice } from './ChannelChoice.tsx'
import { isFolder } from './entries.ts'
import { FileBrowserIcon, type FileBrowserIconName } from './FileBrowserIcon.tsx'
import { type UseFileBrowser, useFileView } from './file-browser.ts'
import { isSong } from './song-picks.ts'

type Props = {
  useBrowser: UseFileBrowser
  target: FilesTarget
  selected: readonly ChannelFileEntry[]
}

export function FileToolbar({ useBrowser, target, selected }: Props) {
  const t = useT()
  const { path, typedPath, isBusy, isLoading, field, query } = useBrowser(
    useShallow(({ path, typedPath, isBusy, isLoading, field, query }) => {
      return { path, typedPath, isBusy, isLoading, field, query }
    }),
  )
  const { isGrid } = useFileView()
  const { isPicking, list, goUp, goTo, addToPlaylist, openField } = useBrowser.getState()
  const isTop = path === '/'

  return (
    <header>
      <Button icon="up" title={t('channelFiles.parentDir')} isOff={isBusy || isTop} onClick={goUp} />
      <Button
        icon="home"
        title={t('channelFiles.root')}
        isOff={isBusy || (isTop && typedPath === path)}
        onClick={() => list('/')}
      />
      <Button
        icon="refresh"
        title={t('infoPanel.refresh')}
        isOff={isBusy || isLoading}
        onClick={() => list()}
      />
      <ChannelChoice target={target} isBusy={isBusy} />
      {isPicking ? (
        <Button
          icon="plus"
          title={t('channelFiles.addToPlaylistTitle')}
          isOff={isBusy || !selected.some(isSong)}
          onClick={() => addToPlaylist(selected)}
        />
      ) : (
        <FileActions useBrowser={useBrowser} selected={selected} />
      )}
      <Button
        icon="search"
        title={t('channelFiles.searchTitle')}
        // People see that something is left out, also when the field is closed.
        isPressed={field === 'search' || query !== ''}
        onClick={() => openField(field === 'search' ? null : 'search')}
      />
      <input
        className="path"
        aria-label={t('channelFiles.field.path')}
        value={typedPath}
        readOnly={isBusy}
        spellCheck={false}
        onChange={({ target }) => useBrowser.setState({ typedPath: target.value })}
        onKeyDown={({ key }) => key === 'Enter' && goTo(typedPath)}
        onBlur={() => isBusy || goTo(typedPath)}
      />
      <Button
        icon="grid"
        title={t('channelFiles.gridViewTitle')}
        isPressed={isGrid}
        onClick={() => useFileView.setState({ isGrid: true })}
      />
      <Button
        icon="list"
        title={t('channelFiles.listView')}
        isPressed={!isGrid}
        onClick={() => useFileView.setState({ isGrid: false })}
      />
    </header>
  )
}

/** What people can do with the files of a channel. */
function FileActions({ useBrowser, selected }: Pick<Props, 'useBrowser' | 'selected'>) {
  const t = useT()
  const { isBusy, field } = useBrowser(useShallow(({ isBusy, field }) => ({ isBusy, field })))
  const { chooseUploads, download, remove, openField } = useBrowser.getState()
  const files = selected.filter((entry) => !isFolder(entry))
  return (
    <>
      <Button icon="upload" title={t('channelFiles.uploadTitle')} isOff={isBusy} onClick={chooseUploads} />
      <Button
        icon="download"
        title={t('channelFiles.downloadTitle')}
        isOff={isBusy || files.length === 0}
        onClick={() => download(files)}
      />
      <Button
        icon="rename"
        title={t('channelFiles.renameTitle')}
        isPressed={isEntry(field)}
        isOff={isBusy || !(selected.length === 1 || isEntry(field))}
        onClick={() => openField(isEntry(field) ? null : selected[0]!)}
      />
      <Button
        icon="folderPlus"
        title={t('channelFiles.newFolder')}
        isPressed={field === 'newFolder'}
        isOff={isBusy}
        onClick={() => openField(field === 'newFolder' ? null : 'newFolder')}
      />
      <Button
        icon="trash"
        title={t('common.delete')}
        isOff={isBusy || selected.length === 0}
        onClick={() => remove(selected)}
      />
    </>
  )
}

/** By the mouse it takes no keyboard from the files, and it keeps that while it is off. */
function Button({
  icon,
  title,
  isPressed,
  isOff = false,
  onClick,
}: {
  icon: FileBrowserIconName
  title: string
  isPressed?: boolean
  isOff?: boolean
  onClick(): void
}) {
  return (
    <button
      type="button"
      className="quiet"
      data-icon={icon}
      title={title}
      aria-label={title}
      aria-pressed={isPressed}
      aria-disabled={isOff}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => isOff || onClick()}
    >
      <FileBrowserIcon name={icon} size={18} />
    </button>
  )
}
