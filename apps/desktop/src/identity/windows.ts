import type { Call } from '../application/subject.ts'
import { t } from '../i18n/app-locale.ts'
import type { Dialog } from '../windows/dialog.ts'
import { openDialog, openWindowOf } from '../windows/dialogs.ts'

export const PROFILES: Dialog<void> = {
  size: [960, 640],
  minimum: [780, 520],
  background: '#14161a',
  title: () => t('profiles.windowTitle'),
  view: 'profiles',
  closesWithMainWindow: true,
}

const PROFILE_CREATE: Dialog<void> = {
  size: [480, 280],
  minimum: [420, 240],
  background: '#14161a',
  title: () => t('profileCreate.windowTitle'),
  view: 'profile-create',
  beginsWithField: true,
  closesWithAsker: true,
}

/** When it closes, people are back among their identities. Those are read anew, because their window gets the focus. */
export async function openProfileCreateWindow({ application, window: asker }: Call): Promise<void> {
  const before = openWindowOf(PROFILE_CREATE)
  const window = await openDialog(PROFILE_CREATE, undefined, application.windows, undefined, asker)
  if (window !== before) window.once('closed', () => openWindowOf(PROFILES)?.show())
}
