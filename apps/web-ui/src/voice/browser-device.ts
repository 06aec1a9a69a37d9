import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'

/**
 * The browser's own id of a device that people have chosen, by the id and the name that the main process keeps. It may
 * change as devices come and go. Undefined until it is known.
 */
export function useBrowserDevice(
  chosenId: string,
  nameField: 'inputDeviceName' | 'outputDeviceName',
  find: (id: string, name: string) => Promise<string>,
): string | undefined {
  const [deviceId, setDeviceId] = useState<string>()
  useEffect(() => {
    const closing = new AbortController()
    const { signal } = closing
    let latestLook = {}
    async function look(): Promise<void> {
      const ownLook = {}
      latestLook = ownLook
      const choices = await brondalInvoke('voice.getAudioPreferences').catch(() => null)
      const found = await find(chosenId, choices?.[nameField] ?? '')
      if (!signal.aborted && ownLook === latestLook) setDeviceId(found)
    }
    void look()
    navigator.mediaDevices.addEventListener('devicechange', look, { signal })
    return () => closing.abort()
  }, [chosenId, nameField, find])
  return deviceId
}
