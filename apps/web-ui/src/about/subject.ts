import { isSetupWizardCompleted } from '../first-run/setup-flags.ts'
import { startAnswer } from '../first-run/start-question.ts'
import { isMainWindow } from '../page/window-route.ts'
import { oneOf } from '../settings/kinds.ts'
import { readSetting } from '../settings/settings.ts'
import type { GetClientState, Subject } from '../store/subject.ts'

const SETTINGS = {
  'brondal.announcement.orla.seen': oneOf(['', '1'], ''),
}

/** What the application tells of itself. */
export const about: Subject<
  object,
  { aboutOpen: true; changelogOpen: true; announcementOpen: true },
  typeof SETTINGS
> = {
  settings: SETTINGS,

  dialogs: {
    aboutOpen: { load: async () => (await import('./AboutDialog.tsx')).AboutDialog },
    changelogOpen: { load: async () => (await import('./ChangelogDialog.tsx')).ChangelogDialog },
    announcementOpen: {
      load: async () => (await import('./OrlaAnnouncementDialog.tsx')).OrlaAnnouncementDialog,
    },
  },

  started(_, get) {
    // The first start belongs to the setup.
    const isWanted = isSetupWizardCompleted() && readSetting('brondal.announcement.orla.seen') !== '1'
    if (isMainWindow() && isWanted) announce(get)
  },
}

async function announce(get: GetClientState) {
  await startAnswer()
  get().openDialog('announcementOpen', true)
}
