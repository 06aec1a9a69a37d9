import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { type AppMenu, asks, entry } from '../menus/menu.ts'
import { useClientStore } from '../store/client-store.ts'
import type { MenuState } from './menu-state.ts'

export function connectionsMenu({ t, canDisconnect, hotkeys }: MenuState): AppMenu {
  const { disconnect, disconnectAll } = useClientStore.getState()
  const disabled = !canDisconnect
  return {
    id: 'connections',
    label: t('menu.connections'),
    groups: [
      [
        entry('connect', t('menu.connections.connect'), 'connect', {
          shortcut: 'Ctrl+S',
          ...asks('app.openConnectWindow'),
        }),
        entry('server-list', t('menu.connections.serverList'), 'weblist', {
          shortcut: 'Ctrl+Shift+L',
          ...asks('app.openServerListWindow'),
        }),
        entry('disconnect', t('menu.connections.disconnect'), 'disconnect', {
          hotkey: hotkeys.disconnect && formatBinding(hotkeys.disconnect, t),
          disabled,
          onClick: () => disconnect(),
        }),
        entry('disconnect-all', t('menu.connections.disconnectAll'), 'disconnect', {
          disabled,
          onClick: disconnectAll,
        }),
      ],
      [
        entry('quit', t('menu.connections.quit'), 'close_button', {
          shortcut: 'Ctrl+Q',
          ...asks('app.quit'),
        }),
      ],
    ],
  }
}
