import type { Subject } from '../store/subject.ts'
import { useInfoVideoDock } from './info-video-dock.ts'

export const video: Subject<object> = {
  events: () => ({
    'connection.ownStreamViewersChanged': ({ viewers }) => useInfoVideoDock.getState().setViewers(viewers),
  }),
}
