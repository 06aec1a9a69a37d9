import { useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useBorrowedFocus } from '../menus/borrowed-focus.ts'
import { type FirstFocus, MenuList, useMenuClosing } from '../menus/MenuList.tsx'
import { type AppMenuItem, choose, entry } from '../menus/menu.ts'
import { useMessagePresets } from '../message-presets/message-presets.ts'
import { useClientStore } from '../store/client-store.ts'
import { AwayMessageDialog } from './AwayMessageDialog.tsx'
import { ToolbarIconButton } from './ToolbarIconButton.tsx'

const PRESETS_IN_MENU = 8

/** Says on the shown server, or on all of them, that people are away. */
export function AwayButton({ connected }: { connected: boolean }) {
  const t = useT()
  const isAway = useClientStore(({ away }) => away !== false)
  const { setAway } = useClientStore.getState()
  const presets = useMessagePresets('away')
  const [menu, setMenu] = useState<FirstFocus | null>(null)
  /** Whom the message that people write is for. */
  const [writing, setWriting] = useState<{ all: boolean } | null>(null)
  const group = useRef<HTMLDivElement>(null)
  const { borrow, giveBack } = useBorrowedFocus()

  function closeMenu() {
    setMenu(null)
    giveBack()
  }
  useMenuClosing(menu !== null, group, closeMenu)

  const entriesFor = (all: boolean): AppMenuItem[] => {
    const where = all ? 'AllServers' : 'ThisServer'
    return [
      isAway
        ? entry(`online${where}`, t(all ? 'away.goOnlineAllServers' : 'away.goOnline'), 'present', {
            onClick: () => setAway(false, { all }),
          })
        : entry(`away${where}`, t(`away.setAway${where}`), 'away', { onClick: () => setAway(true, { all }) }),
      entry(`message${where}`, t(`away.setMessage${where}`), 'away', { onClick: () => setWriting({ all }) }),
    ]
  }
  const groups = [
    entriesFor(false),
    entriesFor(true),
    presets
      .slice(0, PRESETS_IN_MENU)
      .map(({ id, message }) => entry(id, message, 'away', { onClick: () => setAway(message) })),
  ]

  return (
    <div ref={group} className="away-button">
      <ToolbarIconButton
        icon={isAway ? 'client-present' : 'client-away'}
        title={t(isAway ? 'away.goOnline' : 'away.setAway')}
        active={isAway}
        disabled={!connected}
        onClick={() => choose(() => setAway(!isAway))}
      />
      <button
        type="button"
        className="quiet"
        disabled={!connected}
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        title={t('away.options')}
        aria-label={t('away.options')}
        onMouseDown={(event) => event.preventDefault()}
        onClick={({ detail }) => {
          if (menu) return closeMenu()
          borrow()
          // By the keyboard people want to go on there.
          setMenu(detail === 0 ? 'first' : 'list')
        }}
      >
        ▾
      </button>
      {menu && (
        <MenuList
          label={t('away.options')}
          groups={groups.filter((items) => items.length > 0)}
          focus={menu}
          onClose={closeMenu}
        />
      )}
      {writing && <AwayMessageDialog all={writing.all} onClose={() => setWriting(null)} />}
    </div>
  )
}
