import { PRODUCT } from '@brondal/shared/product.ts'
import { useClientStore } from '../store/client-store.ts'
import { type AppMenu, asks, entry } from './menu.ts'
import type { MenuState } from './menu-state.ts'

export function helpMenu({ t }: MenuState): AppMenu {
  const { setAboutOpen, setChangelogOpen } = useClientStore.getState()
  return {
    id: 'help',
    label: t('menu.help'),
    groups: [
      [
        entry('about', t('menu.help.about'), 'about', {
          opens: 'aboutOpen',
          onClick: () => setAboutOpen(true),
        }),
        entry('website', t('menu.help.website'), 'urlcatcher', {
          ...asks('app.openExternal', `https://${PRODUCT.webDomain}`),
        }),
      ],
      [
        entry('check-updates', t('menu.help.checkUpdates'), 'check_update', asks('updater.check')),
        entry('changelog', t('menu.help.changelog'), 'changelog', {
          opens: 'changelogOpen',
          onClick: () => setChangelogOpen(true),
        }),
      ],
    ],
  }
}
