// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { draw, fire } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { ShareButtons } from './ShareButtons.tsx'

beforeEach(() => resetStore({ activeConnectionId: 'a', connectionState: 'connected' }))

test('people read which right they lack, and choose only what they may send', async () => {
  const { served } = connectBridge(() => ({ screen: false, camera: true, maxKbps: null }))
  served.push('media.listSources', 'media.startCamera')
  const page = await draw(<ShareButtons />)
  const [screen, camera] = page.querySelectorAll('button')
  expect([screen!.title, screen!.disabled]).toEqual([
    'Keine Berechtigung für die Bildschirmübertragung (b_video_screen)',
    true,
  ])
  await fire(camera!, new MouseEvent('click', { bubbles: true }))
  expect(useClientStore.getState().videoPicker).toEqual({ mode: 'camera' })
})
