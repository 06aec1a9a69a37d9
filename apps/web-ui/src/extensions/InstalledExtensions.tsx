import { joinTexts } from '@brondal/shared/i18n/directions.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ExtensionActions, InstalledExtension } from '../store/extension-kind.ts'
import { ExtensionRow } from './ExtensionRow.tsx'
import type { NamedKind } from './kinds.ts'

export type ShownKind = NamedKind & { installed: InstalledExtension[] }

/** Of each kind which one is active, and below them all that are installed. */
export function InstalledExtensions({
  kinds,
  wanted,
  actions,
}: {
  kinds: readonly ShownKind[]
  wanted: string
  actions: ExtensionActions
}) {
  const t = useT()
  const found = kinds.flatMap((kind) =>
    kind.installed
      .filter(({ name, id, description = '' }) =>
        [name, id, description].some((text) => text.toLowerCase().includes(wanted)),
      )
      .map((extension) => ({ kind, extension, key: `${kind.type} ${extension.id}` })),
  )
  return (
    <>
      {kinds.map(({ type, Block }) => (
        <Block key={type} actions={actions} />
      ))}
      {found.length === 0 && <p className="muted">{t('extensions.emptyInstalled')}</p>}
      <ul>
        {found.map(({ kind, extension, key }) => (
          <ExtensionRow
            key={key}
            {...extension}
            icon={kind.icon}
            line={joinTexts(t(kind.label), extension.details)}
          >
            {extension.buttons.map(({ label, failed, press, id = label, always }) => {
              const isBusy = !always && actions.isBusy(key)
              return (
                <button
                  key={id}
                  type="button"
                  aria-label={`${extension.name}: ${t(label)}`}
                  // Disabled, it would lose the keyboard as soon as it is pressed.
                  aria-disabled={isBusy}
                  onClick={() => isBusy || actions.run(key, failed, press)}
                >
                  {t(label)}
                </button>
              )
            })}
          </ExtensionRow>
        ))}
      </ul>
    </>
  )
}
