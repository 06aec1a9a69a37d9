import { type AppMenu, asks, entry, opens } from '../menus/menu.ts'
import type { MenuState } from './menu-state.ts'
import { pluginsMenu } from './plugins-menu.ts'

export function extrasMenu(state: MenuState): AppMenu {
  const { t, isConnected, hasSpatialVoice } = state
  return {
    id: 'extras',
    label: t('menu.extras'),
    groups: [
      [
        entry('identities-extra', t('menu.extras.identities'), 'identity_manager', {
          shortcut: 'Ctrl+I',
          ...asks('app.openProfilesWindow'),
        }),
        entry('client-log', t('menu.extras.clientLog'), 'server_log', {
          shortcut: 'Ctrl+L',
          ...asks('app.openLogsFolder'),
        }),
        entry('report-problem', t('menu.extras.reportProblem'), 'send_complaint', {
          ...opens('problemReportOpen'),
        }),
        entry('feature-request', t('menu.extras.featureRequest'), 'present', {
          ...opens('featureRequestOpen'),
        }),
        entry('invite-friend', t('menu.extras.inviteFriend'), 'invite_buddy', {
          disabled: !isConnected,
          ...opens('inviteFriendOpen', {}),
        }),
        entry('contacts-extras', t('menu.extras.contacts'), 'contact', {
          ...opens('contactsDialogOpen', { uniqueId: '' }),
        }),
        entry('spatial-3d', t('menu.extras.spatial3d'), 'soundpack', {
          disabled: !isConnected,
          checked: hasSpatialVoice,
          ...opens('spatial3dOpen'),
        }),
        pluginsMenu(state),
      ],
      [
        entry('options', t('menu.extras.options'), 'settings', {
          shortcut: 'Alt+P',
          ...asks('app.openSettingsWindow'),
        }),
      ],
    ],
  }
}
