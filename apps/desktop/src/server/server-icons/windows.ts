import { t } from '../../i18n/app-locale.ts'
import type { DialogTable } from '../../windows/dialog.ts'

export const windows = {
  'app.openIconViewerWindow': {
    size: [720, 480],
    minimum: [560, 360],
    background: '#28282e',
    title: ({ select }) => t(select ? 'iconViewer.selectTitle' : 'iconViewer.title'),
    view: 'icon-viewer',
    parameters: ({ select, iconId, source }) => ({ select: select ? '1' : undefined, iconId, source }),
    // Windows that edit something pick an icon for it. From the main window people look at whatever server it shows.
    isBoundToTab: ({ select = false }) => select,
    // Above the main window, it would hide the one that wants the icon.
    closesWithAsker: true,
  },
} satisfies DialogTable
