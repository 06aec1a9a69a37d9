import type { PermissionEditorTab } from '@brondal/shared/permissions/records.ts'
import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { useT } from '../../i18n/I18nProvider.tsx'
import { readingKey } from '../../page/reading-key.ts'
import { TABS } from './subjects.ts'

export function EditorTabs({
  tab,
  onEnter,
}: {
  tab: PermissionEditorTab
  onEnter(tab: PermissionEditorTab): void
}) {
  const t = useT()

  function press(event: KeyboardEvent<HTMLElement>) {
    const { currentTarget } = event
    const step = { ArrowLeft: -1, ArrowRight: 1 }[readingKey(event)]
    const next = step && TABS[TABS.findIndex(({ id }) => id === tab) + step]
    if (!next) return
    flushSync(() => onEnter(next.id))
    currentTarget.querySelector<HTMLElement>('[aria-selected="true"]')?.focus()
  }

  return (
    <div className="tabs" role="tablist" aria-label={t('common.categories')} onKeyDown={press}>
      {TABS.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === tab}
          tabIndex={id === tab ? 0 : -1}
          onClick={() => onEnter(id)}
        >
          {t(label)}
        </button>
      ))}
    </div>
  )
}
