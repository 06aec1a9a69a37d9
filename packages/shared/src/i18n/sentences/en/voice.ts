import type { voice as german } from '../de/voice.ts'

export const voice: Record<keyof typeof german, string> = {
  'voice.deviceNotOpened':
    '“{device}” does not open ({reason}). The last device stays. Close whatever else uses this one, or choose another.',
  'voice.devicesMissing':
    'You hear nobody, and nobody hears you: there is no sound device. As soon as you have one, it goes on.',
  'voice.level': 'Level',
  'voice.mayNotTalk':
    'Nobody hears you: you may not talk in this channel. You can ask for it in the menu “{menu}”.',
  'voice.mayTalk':
    'You may talk in this channel now: whoever is in it can hear you when your microphone is on.',
  'voice.microphoneBack': 'Your microphone is on again at “{server}”.',
  'voice.microphoneIs': 'Your microphone is now “{device}”.',
  'voice.microphoneMissing':
    'Nobody hears you: there is no microphone, or another program is using it. As soon as you have it, it goes on.',
  'voice.microphoneNotOpened': 'The microphone does not open. Plug one in, or close what else is using it.',
  'voice.microphoneNotTested': '“{device}” cannot be tested ({reason}). Another program may be using it.',
  'voice.microphoneSilent':
    'Nobody hears you: “{device}” gives nothing but silence. Switch it on, plug it in again, or choose another microphone.',
  'voice.modeNeedsApply': 'A device is used at once, a mode with “{button}”. That restarts the audio.',
  'voice.pushToTalkHint': 'Hold the key to speak. On this system it only works in the main window.',
  'voice.recordedAlways': 'Your microphone is recorded all the time, even while nobody else hears you.',
  'voice.speakersAre': 'You now listen through “{device}”.',
  'voice.speakersMissing':
    'You hear nobody: there are neither speakers nor headphones. As soon as you have some, it goes on.',
  'voice.unnamedInput': 'Microphone {number}',
  'voice.unnamedOutput': 'Output {number}',
}
