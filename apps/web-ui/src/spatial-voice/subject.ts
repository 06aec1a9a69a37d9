import type { SpatialState } from '@brondal/shared/spatial-voice/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { Subject } from '../store/subject.ts'
import { type SpatialChoices, USUAL } from './choices.ts'

type SpatialVoiceStore = {
  /** Null until it is known. */
  spatialState: SpatialState | null
  /** The dialog opens as people have left it. */
  spatialChoices: SpatialChoices
}

/** Where people stand around us. Plugins let us hear it, and the grid only shows it. */
export const spatialVoice: Subject<SpatialVoiceStore, { spatial3dOpen: true }> = {
  store: () => ({ spatialState: null, spatialChoices: { hasLabels: true, isTest: false, ...USUAL } }),
  dialogs: {
    spatial3dOpen: {
      belongsTo: 'tab',
      load: async () => (await import('./Spatial3dDialog.tsx')).Spatial3dDialog,
    },
  },
  events: (set) => ({ 'voice.spatialStateChanged': (spatialState) => set({ spatialState }) }),
  async started(set) {
    if (isMainWindow() && isServed('voice.getSpatialState'))
      set({ spatialState: await brondalInvoke('voice.getSpatialState') })
  },
}
