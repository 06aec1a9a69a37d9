/*
 * Shows a server's icons and the local ones in two grids that share one selection, and uploads,
 * deletes or picks from there. `useList` runs `load`, whose rows fill the server grid; uploading
 * and deleting go through `whileBusy` and reload that list afterwards. The window's hash decides
 * at mount whether this is a picker and which icon is selected first. A pick carries the `source`
 * from that hash, by which the button that asked recognises its answer.
 */
import { isLocalIcon, LOCAL_ICONS } from '@brondal/shared/server-icons/local-icons.ts'
import { useEffect, useEffectEvent, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useEscape } from '../dialogs/escape.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useShownTab } from '../store/client-store.ts'
import { useList } from '../table/use-list.ts'
import { chooseFileOnActiveTab } from '../text-input/tab-prompt.ts'
import { parseViewerHash } from './address.ts'
import { IconGrid } from './IconGrid.tsx'
import { subscribeIconsChanged } from './icon-changes.ts'
import './icon-viewer.css'

const IMAGE_FILES = ['png', 'jpg', 'jpeg', 'gif', 'webp']

/** The icons of a server, to add to and to delete from, or to pick one. */
export function IconViewerDialog() {
  const t = useT()
  const { ask } = useShownTab()
  // React calls the initializer without arguments and only on mount, so a later hash counts only
  // after a remount.
  const [{ isPicker, source, iconId }] = useState(parseViewerHash)
  const [selectedId, select] = useState(iconId)
  const [serverUniqueId, setServerUniqueId] = useState('')
  const { rows, error, isLoading, isBusy, reload, whileBusy } = useList(load)
  // The effect below subscribes once, yet through this it calls the `reload` of the latest render.
  const reloadAfterChange = useEffectEvent(() => reload())
  useEffect(() => subscribeIconsChanged(reloadAfterChange), [])
  useEscape(() => window.close())
  useFirstFocus('[role="listbox"]')

  const title = t(isPicker ? 'iconViewer.selectTitle' : 'iconViewer.title')
  // The buttons also wait for the list to load, while the grids heed `isBusy` alone.
  const isWaiting = isBusy || isLoading
  const isOnServer = !isLocalIcon(selectedId)

  async function load() {
    const { serverUniqueId, icons } = await ask('serverIcons.list')
    setServerUniqueId(serverUniqueId)
    // The updater sees the selection as it is when the answer arrives. If 5000 is selected and the
    // list now holds only 6000, it becomes 0; a local icon stays selected, though the server's
    // list need not have it.
    select((id) => (isLocalIcon(id) || icons.some((icon) => icon.id === id) ? id : 0))
    return icons
  }

  async function upload() {
    const filters = [{ name: t('iconViewer.imagesFilter'), extensions: IMAGE_FILES }]
    const path = await chooseFileOnActiveTab({ title: t('iconViewer.uploadTitle'), filters })
    if (!path) return
    const { iconId } = await ask('serverIcons.upload', { path })
    await reload()
    // Comes after the awaited reload, so that the grid can already have a cell for the new icon.
    select(iconId)
  }

  async function remove() {
    await ask('serverIcons.delete', { iconId: selectedId })
    // The deleted id is dropped before the list is asked for, so it doesn't stay selected if
    // reloading fails. If deleting itself fails, neither step runs and the selection stays.
    select(0)
    await reload()
  }

  // `IconSelectButton` ignores a pick without a `source`, so the one from the hash has to go
  // along.
  const pick = (iconId: number) => whileBusy(() => brondalInvoke('serverIcons.pick', { iconId, source }))

  return (
    <main className="icon-viewer">
      <title>{title}</title>
      <header>
        <SpriteIcon id="client-iconviewer" />
        <h1>{title}</h1>
        <button type="button" className="quiet" aria-label={t('common.close')} onClick={() => window.close()}>
          ×
        </button>
      </header>
      <section>
        <h2>{t('iconViewer.remote')}</h2>
        <IconGrid
          label={t('iconViewer.remote')}
          iconIds={rows.map(({ id }) => id)}
          serverUniqueId={serverUniqueId}
          nameOf={(id) => t('iconViewer.iconTitle', { id })}
          note={!error && t(isLoading ? 'common.loading' : 'iconViewer.noRemoteIcons')}
          selectedId={selectedId}
          isDisabled={isBusy}
          onSelect={select}
          onPick={isPicker ? pick : undefined}
        />
      </section>
      <section>
        <h2>{t('iconViewer.local')}</h2>
        <IconGrid
          label={t('iconViewer.local')}
          iconIds={LOCAL_ICONS}
          nameOf={(id) => t('iconViewer.localTitle', { id })}
          selectedId={selectedId}
          isDisabled={isBusy || !isPicker}
          onSelect={select}
          onPick={pick}
        />
      </section>
      <ErrorMessage>{error}</ErrorMessage>
      <footer>
        <div>
          <button type="button" disabled={isWaiting} onClick={() => whileBusy(upload)}>
            {t('common.upload')}
          </button>
          <button type="button" disabled={isWaiting} onClick={() => reload()}>
            {t('iconViewer.reload')}
          </button>
        </div>
        {isPicker ? (
          <button
            type="button"
            className="primary"
            disabled={isWaiting || selectedId === 0}
            onClick={() => pick(selectedId)}
          >
            {t('iconViewer.select')}
          </button>
        ) : (
          <button type="button" disabled={isWaiting || !isOnServer} onClick={() => whileBusy(remove)}>
            {t('iconViewer.delete')}
          </button>
        )}
      </footer>
    </main>
  )
}
