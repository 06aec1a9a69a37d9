import { type ComponentType, useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { TabbedPanel } from '../tabs/TabbedPanel.tsx'
import { useExtensionActions } from './actions.ts'
import { InstalledExtensions } from './InstalledExtensions.tsx'
import { loadExtensionKinds, type NamedKind } from './kinds.ts'
import { OnlineExtensions } from './OnlineExtensions.tsx'
import { type Category, useOnlineCatalogue } from './online-catalogue.ts'
import './extensions.css'

export async function loadExtensionsSettings(): Promise<ComponentType> {
  const kinds = await loadExtensionKinds()
  return () => <ExtensionsSettings kinds={kinds} />
}

/** What people have added to the program, and what they can add. */
export function ExtensionsSettings({ kinds }: { kinds: readonly NamedKind[] }) {
  const t = useT()
  const [view, setView] = useState<'installed' | 'online'>('installed')
  const [category, setCategory] = useState<Category>(kinds[0]?.type ?? 'all')
  const [search, setSearch] = useState('')
  const actions = useExtensionActions()
  const catalogue = useOnlineCatalogue(category, view === 'online')

  const shown = kinds
    // The kinds are the same for as long as the page is there.
    .map((kind) => ({ ...kind, installed: kind.useInstalled(actions) }))
    .filter(({ type }) => category === 'all' || type === category)
  const wanted = search.trim().toLowerCase()
  const { folderTitle, openFolder } = shown[0] ?? {}

  const readInstalled = () => Promise.all(kinds.map((kind) => kind.refresh()))
  /** Packs from the catalogue that lack their picture get it whenever somebody lists it. */
  const fetchPictures = () =>
    brondalInvoke('soundPacks.listCatalog', { type: 'soundpack' })
      .then(() => kinds.find(({ type }) => type === 'soundpack')?.refresh())
      .catch(() => {})
  function refresh() {
    // What failed before is old news then.
    if (view === 'online') return actions.run('refresh', 'extensions.catalogLoadFailed', catalogue.load)
    actions.run('refresh', 'common.error', readInstalled)
    fetchPictures()
  }
  useEffect(() => {
    fetchPictures()
  }, [])

  return (
    <div className="extensions">
      <TabbedPanel
        label={t('extensions.tabsAria')}
        tabs={[
          { id: 'installed', title: t('extensions.myExtensions') },
          { id: 'online', title: t('extensions.browseOnline') },
        ]}
        shown={view}
        onShow={setView}
      >
        <div className="tools">
          <select
            value={category}
            aria-label={t('extensions.categoryAria')}
            onChange={({ target }) => setCategory(target.value as Category)}
          >
            <option value="all">{t('extensions.all')}</option>
            {kinds.map((kind) => (
              <option key={kind.type} value={kind.type}>
                {t(kind.category)}
              </option>
            ))}
          </select>
          <input
            type="search"
            value={search}
            placeholder={t('common.search')}
            aria-label={t('extensions.searchAria')}
            onChange={({ target }) => setSearch(target.value)}
          />
          {folderTitle && (
            <IconButton
              icon="client-folder"
              title={t(folderTitle)}
              onClick={() => actions.run('folder', 'extensions.openFolderFailed', openFolder!)}
            />
          )}
          <IconButton
            icon="client-refresh"
            title={t('extensions.refreshTitle')}
            disabled={catalogue.isLoading}
            onClick={refresh}
          />
        </div>
        {view === 'installed' ? (
          <InstalledExtensions kinds={shown} wanted={wanted} actions={actions} />
        ) : (
          <OnlineExtensions kinds={shown} wanted={wanted} actions={actions} catalogue={catalogue} />
        )}
      </TabbedPanel>
      <ErrorMessage>{actions.error}</ErrorMessage>
    </div>
  )
}

function IconButton({
  icon,
  title,
  disabled,
  onClick,
}: {
  icon: string
  title: string
  disabled?: boolean
  onClick(): void
}) {
  return (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={title}
      disabled={disabled}
      onClick={onClick}
    >
      <SpriteIcon id={icon} />
    </button>
  )
}
