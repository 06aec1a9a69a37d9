import type { ServerSubject } from '../session/subject.ts'
import { spatialVoiceOf } from './service.ts'

export const spatialVoice = {
  requests: {
    'voice.getSpatialState': (_, { application }) => spatialVoiceOf(application).getState(),
    'voice.updateSpatialState': (changes, { application }) =>
      spatialVoiceOf(application).update(changes ?? {}),
  },
} satisfies ServerSubject
