import { isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { readSetting, removeSetting, writeSetting } from '../settings/settings.ts'
import { bestBrowserOutputMatch, extractNameFromSyntheticDeviceId, withoutDriver } from './device-names.ts'
import { browserOutputDevices, isNativeDeviceId, listNativeVoiceDevices } from './devices.ts'

declare global {
  interface AudioContext {
    /** Empty: the system's default. */
    setSinkId(sinkId: string): Promise<void>
  }
}

const STORED_SINK = 'brondal.settings.audio.browserOutputSinkId'
const CACHE_MS = 30_000

let latest: { key: string; sinkId: Promise<string>; expiresAt: number } | undefined

/**
 * The browser's id of the output that people have chosen, by the id and the name that the voice engine gives it. Empty
 * when the browser does not know it.
 */
export function resolveBrowserOutputSinkId(outputId?: string, outputName?: string): Promise<string> {
  const id = (outputId ?? readSetting('brondal.settings.audio.outputDeviceId')).trim() || 'default'
  const name = (outputName ?? readSetting('brondal.settings.audio.outputDeviceName')).trim()
  const key = JSON.stringify([id, name])
  const now = performance.now()
  if (latest?.key !== key || latest.expiresAt <= now) {
    latest = { key, sinkId: findSinkId(id, name).catch(() => ''), expiresAt: now + CACHE_MS }
  }
  return latest.sinkId
}

/** The chosen output has changed. Players that start from now on find it without a search. */
export async function refreshBrowserOutputSink(outputId?: string, outputName?: string): Promise<string> {
  clearBrowserOutputSinkCache()
  const sinkId = await resolveBrowserOutputSinkId(outputId, outputName)
  writeSetting(STORED_SINK, sinkId)
  return sinkId
}

export function clearBrowserOutputSinkCache(): void {
  latest = undefined
}

export const loadBrowserOutputSinkId = (): string => readSetting(STORED_SINK).trim()

/** Plays through the chosen output. Where that does not work, the system's default stays. */
export async function applyBrowserOutputSinkToMedia(
  media: HTMLMediaElement | AudioContext,
  outputId?: string,
  outputName?: string,
): Promise<void> {
  const sinkId =
    loadBrowserOutputSinkId() ||
    (await resolveBrowserOutputSinkId(outputId, outputName)) ||
    (await refreshBrowserOutputSink(outputId, outputName))
  if (!sinkId) return
  try {
    await setSink(media, sinkId)
  } catch (error) {
    console.warn('[audio] setSinkId failed, clearing cached sink', error)
    clearBrowserOutputSinkCache()
    removeSetting(STORED_SINK)
  }
}

export async function setSink(media: HTMLMediaElement | AudioContext, sinkId: string): Promise<void> {
  try {
    await media.setSinkId(sinkId === 'default' ? '' : sinkId)
  } finally {
    // After two changes in a row it would stay suspended for good.
    if ('resume' in media) await media.resume()
  }
}

async function findSinkId(id: string, name: string): Promise<string> {
  const native = await resolveNativeOutputMeta(id)
  const wanted = name || native?.name || extractNameFromSyntheticDeviceId(id)
  const followsSystem = isSystemDefaultDeviceId(id)
  // To list the outputs starts a process of Chromium, which stays.
  if (followsSystem && !wanted) return 'default'
  const names = [wanted, withoutDriver(wanted), native?.name ?? '', withoutDriver(native?.name ?? '')]
  const outputs = await browserOutputDevices()
  const known = (wantedId: string) => outputs.find(({ deviceId }) => deviceId === wantedId)?.deviceId

  // Two headsets may have one name.
  const exact = followsSystem ? undefined : known(id)
  const called = exact ?? bestBrowserOutputMatch(outputs, names)?.deviceId
  if (called || !(followsSystem || native?.isDefault)) return called ?? ''
  return known('default') ?? known('communications') ?? ''
}

/** What the voice engine calls one of its outputs, and whether it is the system's default. */
async function resolveNativeOutputMeta(id: string): Promise<{ name: string; isDefault: boolean } | null> {
  const list = isNativeDeviceId(id) ? await listNativeVoiceDevices() : null
  return list?.outputs.find((output) => output.id === id.trim()) ?? null
}
