import { isServed } from '../bridge/brondal.ts'
import { patchViewPreferences } from '../main-window/view-preferences.ts'
import { VIEW_SWITCHES } from '../main-window/view-switches.ts'
import { type AppMenu, asks, entry } from './menu.ts'
import type { MenuState } from './menu-state.ts'

/** Those with texts of their own. Each is called what it calls itself, whatever language is shown. */
const LANGUAGES = [
  { code: 'de', name: 'Deutsch' },
  { code: 'en', name: 'English' },
] as const

export function viewMenu({ t, view, locale, setLocale }: MenuState): AppMenu {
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
      // The settings have a page for it.
      isServed('app.openSettingsWindow')
        ? []
        : [
            entry('view-language', t('settings.nav.language'), 'client_info_country', {
              children: [
                LANGUAGES.map(({ code, name }) => ({
                  id: `view-language-${code}`,
                  label: name,
                  checked: code === locale,
                  onClick: () => setLocale(code),
                })),
              ],
            }),
          ],
    ],
  }
}
