/** Plugins and pseudo-devices of ALSA: they show up in device lists without being devices. */
const LINUX_ALSA_PLUGIN_NAMES: ReadonlySet<string> = new Set(
  (
    'sysdefault lavrate samplerate speexrate pipewire pulse speex upmix vdownmix default dmix dsnoop null ' +
    'bluetooth usbstream jack oss phonon hdmi front rear center center_lfe lfe side surround21 surround40 ' +
    'surround41 surround50 surround51 surround71 iec958 spdif modem softvol equal asym asymmetric file shm ' +
    'cards hw plughw plug'
  ).split(' '),
)

/** The host that older lists append to a device name. */
const LINUX_PORTAUDIO_HOST_SUFFIX = /_(?:ALSA|PulseAudio|Pulse|JACK|OSS|PipeWire)$/i

/** How device ids of today begin. */
const MODERN_AUDIO_DEVICE_ID_PREFIX =
  /^(?:ma-|(?:wasapi|dsound|coreaudio|pulse|alsa|pipewire)-(?:in|out):|pulse-(?:sink|source):)/i

/** Names that stand for the system's default rather than for a device. */
const LINUX_GENERIC_DEFAULT_TOKENS: readonly string[] = ['default', 'pulse', 'pipewire', 'sysdefault']

/** The device's own name, without what lists and ids put around it. */
export function linuxAudioDeviceBaseName(nameOrId: string): string {
  return nameOrId
    .trim()
    .replace(LINUX_PORTAUDIO_HOST_SUFFIX, '')
    .replace(/^ma-(?:alsa|pulse|pipewire|miniaudio)-(?:in|out):/i, '')
    .replace(/^pulse-(?:sink|source):/i, '')
    .replace(/\([^()]*\)\s*$/, '')
    .trim()
}

export function isLinuxPulseEndpointName(name: string): boolean {
  return /^(?:alsa_output|alsa_input|bluez_output|bluez_input|bluez_sink|bluez_source|combined)\./i.test(
    linuxAudioDeviceBaseName(name),
  )
}

export function isLinuxPulseSinkName(name: string): boolean {
  return /^(?:alsa_output|bluez_output|bluez_sink|combined)\./i.test(linuxAudioDeviceBaseName(name))
}

export function isLinuxPulseSourceName(name: string): boolean {
  return /\.monitor$|^(?:alsa_input|bluez_input|bluez_source)\./i.test(linuxAudioDeviceBaseName(name))
}

/** A monitor records what an output plays. PulseAudio names it in the system's language. */
export function isLinuxPulseMonitorName(name: string): boolean {
  return /\.monitor$|^(?:monitor\s+(?:of|von|de|du|di|van|för|af|z)|monitorização de|монитор)\s/iu.test(
    linuxAudioDeviceBaseName(name),
  )
}

export function isLegacyPortAudioDeviceId(id: string): boolean {
  const trimmed = id.trim()
  return (
    !MODERN_AUDIO_DEVICE_ID_PREFIX.test(trimmed) &&
    /_(?:ALSA|PulseAudio|JACK|JACK Audio Connection Kit|OSS)$/.test(trimmed)
  )
}

export function isLinuxGenericDefaultDeviceToken(name: string): boolean {
  return LINUX_GENERIC_DEFAULT_TOKENS.includes(linuxAudioDeviceBaseName(name).toLowerCase())
}

/** A sound card that ALSA addresses by card and device, as in "hw:1,0". */
export function isLinuxAlsaHardwareDeviceName(name: string): boolean {
  return /\b(?:plug)?hw:\d+,\d+\b/i.test(name)
}

/** The ALSA devices that lead into PulseAudio. */
export function isLinuxAlsaPulseBridgeName(name: string): boolean {
  return ['default', 'pulse'].includes(pluginPart(linuxAudioDeviceBaseName(name)))
}

export function isLinuxAlsaPluginDeviceName(name: string): boolean {
  if (name.trim() === '') return true
  if (isLinuxAlsaHardwareDeviceName(name)) return false
  const baseName = linuxAudioDeviceBaseName(name)
  if (baseName === '') return true
  // Names with blanks were written for people, so they belong to a real device.
  if (isLinuxPulseEndpointName(name) || /\s/.test(baseName)) return false
  return LINUX_ALSA_PLUGIN_NAMES.has(pluginPart(baseName))
}

export function isLinuxPulseLikeDriver(driver: string | null | undefined): boolean {
  return /pulse|pipewire/i.test(driver ?? '')
}

function pluginPart(baseName: string): string {
  return baseName.split(':', 1)[0]!.trim().toLowerCase()
}
