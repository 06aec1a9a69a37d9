// @vitest-environment jsdom
import type { SpatialState, SpatialStateUpdate } from '@brondal/shared/spatial-voice/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

const [BERT, CARA] = [5, 6]
/**
 * The grid measures 200 by 200 pixels here and its axes run from -10 to 10, so one unit takes 10
 * pixels: a press at x 150, y 100 lands on (5, 0), where Cara stands.
 */
const SIDE = 200

/** The grid with Bert and Cara in it, and what people do there. */
async function openGrid(pluginLocked = false) {
  const state: SpatialState = {
    ...{ enabled: pluginLocked, source: pluginLocked ? 'plugin' : 'none', pluginLocked },
    listener: { x: 0, y: 0, z: 0, yawDeg: 0 },
    clients: [
      { clientId: BERT, nickname: 'Bert', uiX: -5, uiZ: 0, pose: { x: -25, y: 0, z: 0 } },
      { clientId: CARA, nickname: 'Cara', uiX: 5, uiZ: 0, pose: { x: 25, y: 0, z: 0 } },
    ],
  }
  // Collects each place the dialog sends, in order, so a test can tell one update at the end of a
  // drag from one per move.
  const placed: SpatialStateUpdate['clients'] = []
  connectBridge(async (request, payload) => {
    if (request !== 'voice.updateSpatialState') return state
    for (const place of (payload as SpatialStateUpdate).clients ?? []) {
      placed.push(place)
      Object.assign(state.clients.find(({ clientId }) => clientId === place.clientId)!, place)
    }
    // The store is handed state itself below, so the answer is a copy: the same reference would
    // look unchanged to it.
    return structuredClone(state)
  })
  const page = await drawDialogs()
  await act(async () => useClientStore.setState({ spatialState: state, spatial3dOpen: true }))
  const grid = page.querySelector<HTMLElement>('.grid')!
  // jsdom does no layout and would report a rectangle of zeros, from which no position on the grid
  // can be worked out.
  grid.getBoundingClientRect = () => new DOMRect(0, 0, SIDE, SIDE)
  // jsdom has no pointer capture, so the tests fire lostpointercapture themselves.
  grid.setPointerCapture = () => {}
  const marker = (name: string) => grid.querySelector<HTMLElement>(`[aria-label="${name}"]`)!
  const point = (type: string, target: HTMLElement, clientX: number, clientY: number) =>
    act(async () => target.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, clientY })))
  const press = (type: string, key: string) =>
    act(async () => marker('Bert').dispatchEvent(new KeyboardEvent(type, { bubbles: true, key })))
  return { page, grid, marker, placed, point, press }
}

beforeEach(() => resetStore())

test('a press takes the person under it, and a drag ends wherever the button is let go', async () => {
  const { grid, marker, placed, point } = await openGrid()
  await act(async () => marker('Bert').focus())
  await point('pointerdown', marker('Cara'), 150, 100)
  expect([marker('Cara').ariaPressed, marker('Bert').ariaPressed]).toEqual(['true', 'false'])
  // Let go without a move in between, so nothing is sent: choosing somebody must not shift them.
  await point('lostpointercapture', grid, 150, 100)
  expect(placed).toEqual([])

  await act(async () => marker('Bert').focus())
  await point('pointerdown', marker('Cara'), 150, 100)
  await act(async () => marker('Cara').focus())
  await point('pointermove', grid, 100, 50)
  // x 900 is far beyond the grid and is held at the edge, 10, while y 50 becomes -5. Two moves
  // still yield one entry in placed, with the last position.
  await point('pointermove', grid, 900, 50)
  await point('lostpointercapture', grid, 900, 50)
  // Beside people, the selected one is meant.
  await point('pointerdown', grid, 0, 0)
  // The press on free ground is enough to move Cara, without a pointermove, and pixel (0, 0) is
  // the corner at -10, -10.
  await point('lostpointercapture', grid, 0, 0)
  expect(placed).toEqual([
    { clientId: CARA, uiX: 10, uiZ: -5 },
    { clientId: CARA, uiX: -10, uiZ: -10 },
  ])
})

test('arrow keys move people, and they arrive once', async () => {
  const { placed, press } = await openGrid()
  // Each key press is half a unit: Bert goes from -5 over -4.5 to -4, and from 0 to 0.5. The three
  // steps arrive as one entry after keyup.
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowDown']) await press('keydown', key)
  await press('keyup', 'ArrowDown')
  expect(placed).toEqual([{ clientId: BERT, uiX: -4, uiZ: 0.5 }])
})

test('under a plugin people only look, and read why', async () => {
  const { page, grid, marker, placed, point, press } = await openGrid(true)
  await point('pointerdown', marker('Cara'), 150, 100)
  await point('pointermove', grid, 0, 0)
  await point('lostpointercapture', grid, 0, 0)
  await press('keydown', 'ArrowLeft')
  await press('keyup', 'ArrowLeft')
  expect(placed).toEqual([])
  expect(page.textContent).toContain('Plugin steuert 3D')
  expect(page.querySelector('select')!.disabled).toBe(true)
  // They still find somebody in the list.
  await act(async () => page.querySelector<HTMLElement>('.people input')!.click())
  expect(marker('Bert').ariaPressed).toBe('true')
})

test('the dialog opens as people have left it, and a number that is left out is the usual one', async () => {
  const { page } = await openGrid()
  const numbers = () => [...page.querySelectorAll<HTMLInputElement>('input[type="number"]')]
  await type(numbers()[0]!, '0')
  await type(numbers()[1]!, '90')
  for (const spatial3dOpen of [null, true] as const)
    await act(async () => useClientStore.setState({ spatial3dOpen }))
  // A radius of 0 counts as left out and comes back as USUAL.radius, 5, while the angle step of 90
  // is kept.
  expect(numbers().map(({ value }) => value)).toEqual(['5', '90'])
})
