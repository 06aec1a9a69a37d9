import { type AudioDeviceSelection, isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { t } from '../i18n/language.ts'
import { extractNameFromSyntheticDeviceId, isSameDeviceName } from './device-names.ts'
import { isNativeDeviceId, usesNativeVoiceDeviceList, type VoiceDeviceList } from './devices.ts'

/** Whether the page can open the chosen microphone itself. Otherwise the main process tests it. */
export const canRunWebMicTest = (inputId: string, list: VoiceDeviceList): boolean =>
  !usesNativeVoiceDeviceList(list) && !isNativeDeviceId(inputId)

const micTestConstraints = async (inputId: string, inputName = ''): Promise<MediaStreamConstraints> => ({
  audio: microphone(await findBrowserInputId(inputId, inputName)),
})

/** In an audio graph of its own. All of it goes with the signal, also when that comes first. */
export async function openMicrophone(
  { id, name }: AudioDeviceSelection,
  signal: AbortSignal,
): Promise<MediaStreamAudioSourceNode> {
  const mediaStream = await navigator.mediaDevices
    .getUserMedia(await micTestConstraints(id, name))
    .catch((cause) => {
      throw new Error(t('voice.microphoneNotOpened'), { cause })
    })
  const context = new AudioContext({ latencyHint: 'interactive' })
  function release() {
    for (const track of mediaStream.getTracks()) track.stop()
    void context.close()
  }
  if (signal.aborted) release()
  else signal.addEventListener('abort', release)
  signal.throwIfAborted()
  return new MediaStreamAudioSourceNode(context, { mediaStream })
}

/** The sound as it comes. The id is the browser's own, and empty for the system's default. */
export const microphone = (deviceId: string): MediaTrackConstraints => ({
  ...(deviceId && { deviceId: { exact: deviceId } }),
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
})

/** The browser's id of the chosen microphone. Empty when that is the system's default, or not there. */
export async function findBrowserInputId(inputId: string, inputName = ''): Promise<string> {
  if (isSystemDefaultDeviceId(inputId)) return ''
  const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
  const inputs = devices.filter(({ kind }) => kind === 'audioinput')
  const names = [inputName, extractNameFromSyntheticDeviceId(inputId)]
  const found =
    inputs.find(({ deviceId }) => deviceId === inputId) ??
    inputs.find(({ label }) => names.some((name) => isSameDeviceName(label, name)))
  return found?.deviceId ?? ''
}
