import { withoutDirections } from '@brondal/shared/i18n/directions.ts'
import { useEffect, useMemo, useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { brondalOn } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'
import { WindowTitle } from '../page/WindowTitle.tsx'
import { tellWholeText } from '../page/whole-text.ts'
import { routeParameters } from '../page/window-route.ts'
import { useSetting } from '../settings/settings.ts'
import { useShownTab } from '../store/client-store.ts'
import { withdrawPrompt } from '../text-input/tab-prompt.ts'
import type { FilesTarget } from './browser-state.ts'
import { createFileBrowser, useFileView } from './file-browser.ts'
import './channel-files.css'
import { DropZone } from './DropZone.tsx'
import { isFolder, searchEntries, sortEntries } from './entries.ts'
import { countLabel } from './entry-texts.ts'
import { NewFolderRow, SearchRow } from './FieldRows.tsx'
import { FileGrid } from './FileGrid.tsx'
import { FileList } from './FileList.tsx'
import { FileToolbar } from './FileToolbar.tsx'
import { openEntryMenu } from './menu.ts'
import { selectEntry } from './selection.ts'
import { isSong } from './song-picks.ts'
import { TransferBar } from './TransferBar.tsx'
import { findDownloadFolder } from './transfers.ts'
import { useFileKeys } from './use-file-keys.ts'

/** The files of a channel: people fetch some, and share their own. */
export function ChannelFilesWindow() {
  const { t, intlLocale } = useI18n()
  const { ask, connectionId } = useShownTab()
  const [target] = useState(readTarget)
  const [useBrowser] = useState(() => createFileBrowser(target, ask))
  const { isPicking } = useBrowser.getState()
  const { listed, isLoading, query, selection, field, error, status } = useBrowser(
    useShallow(({ entries, isLoading, query, selection, field, error, unlisted, status }) => {
      const errors = [error, unlisted].filter(Boolean).join('\n')
      return { listed: entries, isLoading, query, selection, field, error: errors, status }
    }),
  )
  const { isGrid } = useFileView()
  const downloadFolder = useSetting('brd2.fileBrowser.downloadDir') || '—'
  const area = useRef<HTMLElement>(null)

  const sorted = useMemo(() => {
    const offered = isPicking ? listed.filter((entry) => isFolder(entry) || isSong(entry)) : listed
    return sortEntries(offered, intlLocale)
  }, [listed, intlLocale, isPicking])
  const entries = useMemo(() => searchEntries(sorted, query), [sorted, query])
  const selected = useMemo(() => {
    const names = new Set(selection.names)
    return entries.filter(({ name }) => names.has(name))
  }, [entries, selection])
  useFileKeys(useBrowser, entries, selected)
  useEscape(() => window.close())

  useEffect(() => {
    const { list, followTransfers } = useBrowser.getState()
    list()
    findDownloadFolder()
    const subscriptions = [
      followTransfers(connectionId),
      brondalOn('connection.stateChanged', ({ connectionId: id, state }) => {
        const { unlisted } = useBrowser.getState()
        if (id === connectionId && state === 'connected' && unlisted) list(undefined, { keepsError: true })
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      // A "Really delete …?" goes with the files that it is about.
      withdrawPrompt()
    }
  }, [useBrowser, connectionId])

  // Another view takes the keyboard with the old one.
  useEffect(() => {
    if (document.activeElement === document.body) focusEntries(area.current!)
  }, [isGrid])

  const title = t(isPicking ? 'channelFiles.pickTitle' : 'channelFiles.windowTitle', {
    channel: target.channelName,
  })
  // People who look for songs cannot upload any here.
  const emptyNote =
    isPicking && query === ''
      ? t('channelFiles.noSongs', { entry: t('context.channel.files') })
      : t('channelFiles.noFiles')
  const Entries = isGrid ? FileGrid : FileList
  return (
    <main className="channel-files">
      <WindowTitle>{withoutDirections(title)}</WindowTitle>
      <FileToolbar useBrowser={useBrowser} target={target} selected={selected} />
      {field === 'search' && (
        <SearchRow useBrowser={useBrowser} onLeave={() => focusEntries(area.current!)} />
      )}
      {field === 'newFolder' && <NewFolderRow useBrowser={useBrowser} />}
      <DropZone ref={area} useBrowser={useBrowser}>
        <Entries
          label={title}
          entries={entries}
          note={isLoading ? <span className="late">{t('common.loading')}</span> : !error && emptyNote}
          selected={selection.names}
          useBrowser={useBrowser}
          onSelect={(entry, modifiers) => {
            const names = entries.map(({ name }) => name)
            useBrowser.getState().select(selectEntry(selection, entry.name, modifiers, names))
          }}
          onOpen={(entry) => {
            const { open, addToPlaylist } = useBrowser.getState()
            // By Enter, people mean what they have selected, wherever the keyboard is.
            if (isPicking && selected.some(isSong)) addToPlaylist(selected)
            else open(entry)
          }}
          onMenu={(entry, x, y) => openEntryMenu(useBrowser.getState(), entry, selected, { x, y })}
        />
        {error && (
          <p className="message error selectable" role="alert">
            {error}
          </p>
        )}
        {status && (
          <p className="message" role="status">
            {status}
          </p>
        )}
      </DropZone>
      <TransferBar useBrowser={useBrowser} />
      <footer>
        <span onPointerEnter={tellWholeText}>
          {t(isPicking ? 'channelFiles.pickHint' : 'channelFiles.footerShortcuts')}
        </span>
        {!isPicking && (
          <span title={downloadFolder}>{t('channelFiles.footerDownloads', { dir: downloadFolder })}</span>
        )}
        <span>{countLabel(entries, selected.length, t)}</span>
      </footer>
    </main>
  )
}

function readTarget(): FilesTarget {
  const parameters = routeParameters()
  return {
    channelId: parameters.get('channelId')?.trim() ?? '',
    channelName: parameters.get('channelName')?.trim() || 'Channel',
    pickAudioForBotId: parameters.get('pickAudioForBotId')?.trim() || undefined,
  }
}

const focusEntries = (area: HTMLElement) => area.querySelector<HTMLElement>('[tabindex="0"]')?.focus()
