import { type AppMenu, asks, entry } from '../menus/menu.ts'
import { VIEW_SWITCHES } from '../menus/view-switches.ts'
import { patchViewPreferences } from '../settings/view-preferences.ts'
import type { MenuState } from './menu-state.ts'

export function viewMenu({ t, view }: MenuState): AppMenu {
  return {
    id: 'view',
    label: t('menu.view'),
    groups: [
      VIEW_SWITCHES.map(({ field, text, icon, needs }) =>
        entry(field, t(`menu.view.${text}`), icon, {
          needs,
          checked: view[field],
          onClick: () => patchViewPreferences({ [field]: !view[field] }),
        }),
      ),
      [
        // Without a window of its own, the tree would be hidden as well.
        entry('view-hide-main', t('menu.view.hideMain'), 'minimize_button', {
          disabled: !view.channelTreePoppedOut,
          ...asks('app.hideMainWindow'),
        }),
      ],
    ],
  }
}
