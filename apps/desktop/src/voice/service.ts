import { createVoiceActivity } from './activity.ts'
import { createAppliedSettings } from './apply-settings.ts'
import { AudioDevicePreferencesService } from './audio-preferences.ts'
import { createClientAudio } from './client-audio.ts'
import type { Voice } from './contract.ts'
import type { createNativeVoiceController } from './controller/controller.ts'
import { createLevelTest } from './level-test.ts'
import { createMediaRecovery } from './media-recovery.ts'
import { createMuting } from './muting.ts'
import { createPlaces } from './places.ts'
import { createVoicePreferences } from './preferences.ts'
import { createVoiceRecording } from './recording.ts'
import { createSendDecision } from './send-decision.ts'
import { createServedTab } from './served-tab.ts'
import { createVoiceBinding } from './server/binding.ts'
import type { Hearing } from './server/hearing.ts'
import { createPageVoice } from './server/page-voice.ts'
import { createPeople } from './server/people.ts'
import { createSharedVoice } from './shared-voice.ts'
import { createSoundboard } from './soundboard.ts'
import { createVoiceState } from './state.ts'
import { createTalkMode } from './talk-mode.ts'
import { createTestSilence } from './test-silence.ts'
import { createVolumes } from './volumes.ts'
import { createVoiceWarnings } from './warnings.ts'
import { createWhereabouts } from './whereabouts.ts'
import { createWhisperHold } from './whisper/hold.ts'
import { createWhisperLists } from './whisper/lists.ts'

type Needs = Pick<Voice, 'connection' | 'broadcast'> & {
  controller: ReturnType<typeof createNativeVoiceController>
  settingsFolder: string
}

export type AppVoice = ReturnType<typeof createVoiceService>

/** Voice, made of all its subjects. There is one for the life of the process. */
export function createVoiceService({ connection, broadcast, controller, settingsFolder }: Needs) {
  const file = new AudioDevicePreferencesService(settingsFolder)
  const service = {} as Hearing['service']
  const voice = { connection, broadcast, choices: file.get(), controller, service }
  const operations = {
    ...createVoicePreferences(voice, file),
    ...createAppliedSettings(voice),
    ...createVolumes(voice),
    ...createLevelTest(voice),
    ...createTestSilence(voice),
    ...createSharedVoice(voice),
    ...createServedTab(voice),
    ...createSendDecision(voice),
    ...createTalkMode(voice),
    ...createMuting(voice),
    ...createWhisperHold(voice),
    ...createWhisperLists(voice),
    ...createVoiceState(voice),
    ...createWhereabouts(voice),
    ...createMediaRecovery(voice),
    ...createSoundboard(voice),
    ...createVoiceRecording(voice),
    ...createClientAudio(voice),
    ...createPlaces(voice),
    ...createVoiceBinding(voice),
    ...createPeople(voice),
    ...createPageVoice(voice),
    ...createVoiceActivity(voice),
    ...createVoiceWarnings(voice),
  } satisfies Hearing['service']
  return Object.assign(service, operations)
}
