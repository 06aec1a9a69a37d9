// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { draw, fire } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { ShareButtons } from './ShareButtons.tsx'

// Without a connected server the camera button would be disabled too, and the click at the end
// would open no picker.
beforeEach(() => resetStore({ activeConnectionId: 'a', connectionState: 'connected' }))

test('people read which right they lack, and choose only what they may send', async () => {
  const { served, emit } = connectBridge(() => ({ screen: false, camera: true, maxKbps: null }))
  // Buttons are drawn only for what is served. Watching together is not, so the two found below
  // are screen and camera, in this order.
  served.push('media.listSources', 'media.startCamera')
  const page = await draw(<ShareButtons />)
  const [screen, camera] = page.querySelectorAll('button')
  expect([screen!.title, screen!.disabled]).toEqual([
    'Keine Berechtigung für die Bildschirmübertragung (b_video_screen)',
    true,
  ])
  const latest = { connectionId: 'a', screen: true, camera: true, maxKbps: null }
  // React has to draw the new rights before the button is looked at. It keeps its key, so `screen`
  // is still the element on the page.
  await act(async () => emit('media.videoPermissionsChanged', latest))
  expect(screen!.disabled).toBe(false)
  await fire(camera!, new MouseEvent('click', { bubbles: true }))
  expect(useClientStore.getState().videoPicker).toEqual({ mode: 'camera' })
})
