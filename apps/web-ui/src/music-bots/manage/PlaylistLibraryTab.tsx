/*
 * Lists the playlists of the server beside the details or permissions of the selected one. The
 * selection is kept as an id and looked up in the rows on each render, so a reload hands the fresh
 * entry to the right side. The chosen view is held here and survives a change of playlist, whereas
 * the component inside it is keyed by the playlist's id and starts over.
 */
import type { PlaylistEntry } from '@brondal/shared/music-bots/records.ts'
import { useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { Table } from '../../table/Table.tsx'
import { useList } from '../../table/use-list.ts'
import { PlaylistDetails } from './PlaylistDetails.tsx'
import { PlaylistPermissionsTab } from './PlaylistPermissionsTab.tsx'

type View = 'details' | 'permissions'

/** Every playlist of the server, also those of its bots. */
export function PlaylistLibraryTab() {
  const t = useT()
  const { ask } = useShownTab()
  const list = useList(() => ask('musicBots.listPlaylists'), { keepsRows: true })
  // Undefined until the first rows arrive. The id of a deleted playlist stays here, and that is
  // what keeps the first row from being picked again.
  const [selectedId, setSelectedId] = useState<number>()
  const [view, setView] = useState<View>('details')
  // Only at first: when the selected one goes, the next click must not change another.
  if (selectedId === undefined && list.rows[0]) setSelectedId(list.rows[0].id)
  // Finds nothing once the selected playlist has gone; the right side then shows its general
  // heading and errors until somebody picks a row.
  const selected = list.rows.find(({ id }) => id === selectedId)

  const create = () =>
    list.whileBusy(async () => {
      const playlistId = await ask('musicBots.createPlaylist')
      // Must come before the selection: the new id is looked up in the rows, and without the
      // reload it wouldn't be found there yet.
      await list.reload()
      setSelectedId(playlistId)
    })

  return (
    <div className="playlist-library">
      <section>
        <Table
          label={t('duradAro.playlistsTab')}
          columns={[{ id: 'title', title: t('duradAro.playlistsTab'), cell: nameOf }]}
          rows={list.rows}
          keyOf={({ id }) => id}
          note={list.isLoading && t('common.loading')}
          isLoading={list.isLoading}
          selected={selected?.id}
          onSelect={({ id }) => setSelectedId(id)}
        />
        <button type="button" disabled={list.isBusy} onClick={create}>
          {t('duradAro.createPlaylist')}
        </button>
      </section>
      <section>
        <h2>{selected ? nameOf(selected) : t('duradAro.playlistDetails')}</h2>
        {selected && (
          <>
            <div className="library-views">
              {(['details', 'permissions'] as const).map((id) => (
                <button key={id} type="button" aria-pressed={id === view} onClick={() => setView(id)}>
                  {t(id === 'details' ? 'duradAro.playlistDetails' : 'duradAro.permissionsTab')}
                </button>
              ))}
            </div>
            {/* Each begins anew: what was typed for one playlist never reaches the next. */}
            {view === 'details' ? (
              <PlaylistDetails key={selected.id} playlist={selected} onChanged={list.reload} />
            ) : (
              <PlaylistPermissionsTab key={selected.id} playlistId={selected.id} />
            )}
          </>
        )}
        <ErrorMessage>{list.error}</ErrorMessage>
      </section>
    </div>
  )
}

/**
 * A playlist without a title goes by its number: id 7 reads `#7`.
 */
const nameOf = ({ id, title }: PlaylistEntry) => title || `#${id}`
