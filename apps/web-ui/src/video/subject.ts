import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { flag, list, oneOf } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'
import { backgroundMode, imageDataUrl } from './background/kinds.ts'
import { SCREEN_PRESETS } from './own/presets.ts'
import { type BroadcastListStore, readBroadcasts } from './watching/broadcast-list.ts'

const SETTINGS = {
  /** Servers behind which a page finds its own address. A server that is reached directly needs none. */
  'brondal.settings.video.stunServers': list((url) =>
    typeof url === 'string' && /^stuns?:[\w.:[\]-]+$/.test(url) ? url : undefined,
  ),
  'brondal.settings.camera.backgroundMode': backgroundMode,
  'brondal.settings.camera.backgroundImage': imageDataUrl,
  'brondal.settings.screenShare.includeAudio': flag(false),
  'brondal.settings.screenShare.preset': oneOf(SCREEN_PRESETS, 'standard'),
}

/** Where a screen runs already, what people choose takes its place. */
type Dialogs = { videoPicker: { mode: VideoBroadcastMode } }

export const video: Subject<BroadcastListStore, Dialogs, typeof SETTINGS> = {
  settings: SETTINGS,
  dialogs: {
    videoPicker: {
      belongsTo: 'connection',
      load: async () => (await import('./picker/VideoSourcePicker.tsx')).VideoSourcePicker,
    },
  },
  store: () => ({ videoBroadcasts: [] }),
  tabChosen: () => ({ videoBroadcasts: [] }),
  tabShown: (_, get) => readBroadcasts(get).catch(() => {}),
  events: (set) => ({
    'media.broadcastsChanged': ({ broadcasts }) => set({ videoBroadcasts: broadcasts }),
  }),
}
