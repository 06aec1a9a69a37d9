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

/** The ALSA devices that lead into PulseAudio. */
export function isLinuxAlsaPulseBridgeName(name: string): boolean {
  return ['default', 'pulse'].includes(pluginPart(linuxAudioDeviceBaseName(name)))
}

export function isLinuxPulseLikeDriver(driver: string | null | undefined): boolean {
  return /pulse|pipewire/i.test(driver ?? '')
}

function pluginPart(baseName: string): string {
  return baseName.split(':', 1)[0]!.trim().toLowerCase()
}
