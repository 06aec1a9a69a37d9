import { PRODUCT } from '@brondal/shared/product.ts'
import { type AppMenu, asks, entry, opens } from '../menus/menu.ts'
import type { MenuState } from './menu-state.ts'

export function helpMenu({ t }: MenuState): AppMenu {
  return {
    id: 'help',
    label: t('menu.help'),
    groups: [
      [
        entry('about', t('menu.help.about'), 'about', {
          ...opens('aboutOpen'),
        }),
        { id: 'install-client', label: t('menu.help.install'), ...asks('app.installFromPortable') },
        entry('website', t('menu.help.website'), 'urlcatcher', {
          ...asks('app.openExternal', `https://${PRODUCT.webDomain}`),
        }),
      ],
      [
        entry('check-updates', t('menu.help.checkUpdates'), 'check_update', asks('updater.check')),
        entry('changelog', t('menu.help.changelog'), 'changelog', {
          ...opens('changelogOpen'),
        }),
      ],
    ],
  }
}
