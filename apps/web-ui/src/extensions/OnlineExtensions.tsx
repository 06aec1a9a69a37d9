import { joinTexts } from '@brondal/shared/i18n/directions.ts'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import type { ExtensionActions } from '../store/extension-kind.ts'
import { ExtensionRow } from './ExtensionRow.tsx'
import type { ShownKind } from './InstalledExtensions.tsx'
import { type OnlineCatalogue, useDownloadProgress } from './online-catalogue.ts'

/** What the catalogue has of these kinds. */
export function OnlineExtensions({
  kinds,
  wanted,
  actions,
  catalogue: { entries, isLoading, error },
}: {
  kinds: readonly ShownKind[]
  wanted: string
  actions: ExtensionActions
  catalogue: OnlineCatalogue
}) {
  const t = useT()
  const { progress, begin } = useDownloadProgress()
  const found = entries.flatMap((entry) => {
    const kind = kinds.find(({ type }) => type === entry.type)
    const isFound = [entry.name, entry.type].some((text) => text.toLowerCase().includes(wanted))
    return kind && isFound ? [{ kind, entry }] : []
  })
  const noneOnline = (kinds.length === 1 && kinds[0]?.noneOnline) || 'extensions.catalogEmpty'
  return (
    <>
      <ErrorMessage>{error}</ErrorMessage>
      {isLoading && <p className="muted">{t('extensions.catalogLoading')}</p>}
      {!isLoading && !error && found.length === 0 && <p className="muted">{t(noneOnline)}</p>}
      <ul>
        {found.map(({ kind, entry }) => {
          const { catalogId, name, sizeBytes } = entry
          const key = `${kind.type} ${catalogId} download`
          const isDownloading = actions.isBusy(key)
          const isHere = isInstalled(kind, entry)
          const isOff = isHere || isDownloading
          const text = t(
            isHere ? 'extensions.installedLabel' : isDownloading ? 'common.loading' : 'extensions.download',
          )
          return (
            <ExtensionRow
              key={key}
              {...entry}
              icon={kind.icon}
              line={joinTexts(t(kind.label), sizeBytes > 0 ? ` · ${formatBytes(sizeBytes)}` : '')}
              progress={isDownloading ? progress[catalogId] : undefined}
            >
              {/* Disabled, it would lose the keyboard as soon as it is pressed. */}
              <button
                type="button"
                aria-disabled={isOff}
                aria-label={`${name}: ${text}`}
                onClick={() => {
                  if (isOff) return
                  begin(catalogId)
                  actions.run(key, 'extensions.downloadFailed', () => kind.download(entry))
                }}
              >
                {text}
              </button>
            </ExtensionRow>
          )
        })}
      </ul>
    </>
  )
}

function isInstalled(kind: ShownKind, entry: PackCatalogEntry): boolean {
  if (kind.isInstalled) return kind.isInstalled(entry, kind.installed)
  const plain = (name: string) => name.trim().toLowerCase()
  return kind.installed.some(
    ({ catalogId, name }) => catalogId === entry.catalogId || plain(name) === plain(entry.name),
  )
}
