import { useEffect, useRef, useState } from 'react'
import { brondalOn } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { type FirstFocus, MenuList, useMenuClosing } from '../menus/MenuList.tsx'
import { useShownTab } from '../store/client-store.ts'
import { RemoteIcon } from './RemoteIcon.tsx'
import './icon-select-button.css'

/** People pick in another window, and may have gone on to something else here by the time that they do. */
type Asked = { source: string; onPick(iconId: number): void }

/** Shows an icon, and lets people choose another one. */
export function IconSelectButton({
  iconId,
  serverUniqueId,
  isDisabled = false,
  size = 18,
  onChange,
}: {
  /** 0: none. Permissions hold ids as signed numbers. */
  iconId: number
  serverUniqueId?: string
  isDisabled?: boolean
  size?: number
  /**
   * Gets the new icon, or 0. An icon that people pick goes to the function that was here when they began, so it has to
   * know by itself what the icon is for.
   */
  onChange(iconId: number): void
}) {
  const t = useT()
  const { ask } = useShownTab()
  const [menu, setMenu] = useState<FirstFocus | null>(null)
  const group = useRef<HTMLSpanElement>(null)
  const button = useRef<HTMLButtonElement>(null)
  const asked = useRef<Asked>(null)
  const shownId = iconId >>> 0

  function closeMenu() {
    setMenu(null)
    button.current?.focus()
  }
  useMenuClosing(menu !== null, group, closeMenu)
  useEffect(
    () =>
      brondalOn('serverIcons.picked', ({ iconId, source }) => {
        // Every window hears of every pick.
        if (source && source === asked.current?.source && iconId > 0) asked.current.onPick(iconId)
      }),
    [],
  )

  function pick() {
    asked.current = { source: crypto.randomUUID(), onPick: onChange }
    const { source } = asked.current
    return ask('app.openIconViewerWindow', { select: true, iconId: shownId || undefined, source })
  }

  const entries = shownId
    ? [
        { id: 'edit', label: t('serverIcons.edit'), onClick: pick },
        { id: 'remove', label: t('serverIcons.remove'), onClick: () => onChange(0) },
      ]
    : [{ id: 'add', label: t('serverIcons.add'), onClick: pick }]

  return (
    <span ref={group} className="icon-select">
      <button
        ref={button}
        type="button"
        title={t('serverEdit.field.icon')}
        aria-label={t('serverEdit.field.icon')}
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        disabled={isDisabled}
        // By the keyboard people want to go on in the menu.
        onClick={({ detail }) => setMenu(menu ? null : detail === 0 ? 'first' : 'list')}
      >
        <span className="icon-preview" style={{ width: size, height: size }}>
          <RemoteIcon iconId={shownId} serverUniqueId={serverUniqueId} size={size} />
        </span>
        ▾
      </button>
      {menu && (
        <MenuList label={t('serverEdit.field.icon')} groups={[entries]} focus={menu} onClose={closeMenu} />
      )}
    </span>
  )
}
