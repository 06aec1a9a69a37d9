// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { saveMessagePresets } from '../message-presets/message-presets.ts'
import { initialState, useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { BanClientDialog } from './BanClientDialog.tsx'
import { ChannelPasswordDialog } from './ChannelPasswordDialog.tsx'
import { KickReasonDialog } from './KickReasonDialog.tsx'

beforeEach(() => {
  localStorage.clear()
  useClientStore.setState({ ...initialState(), activeConnectionId: 'home' })
})

const set = (state: Partial<ReturnType<typeof useClientStore.getState>>) =>
  act(async () => useClientStore.setState(state))
const submit = (page: HTMLElement) => act(async () => page.querySelector('form')!.requestSubmit())
const kick = (clientId: number, nickname: string) =>
  ({ kickRequest: { clientId, nickname, reasonId: 4, connectionId: 'home' } }) as const

test('a refused kick stays open with its reason, and the next one begins anew', async () => {
  let refuse = (_error: Error) => {}
  const { invoke } = connectBridge(
    () =>
      new Promise((_, reject) => {
        refuse = reject
      }),
  )
  saveMessagePresets('kick', [{ id: 'spam', message: 'Bitte nicht so laut' }])
  const page = await draw(<KickReasonDialog />)
  await set(kick(7, 'Ada'))
  const reason = () => page.querySelector('input')!
  await type(reason(), 'zu laut')
  const presets = page.querySelector('select')!
  presets.value = 'Bitte nicht so laut'
  await fire(presets, new Event('change', { bubbles: true }))
  await submit(page)
  expect(invoke).toHaveBeenCalledWith('connection.kickClient', {
    clientId: 7,
    reasonId: 4,
    reason: 'Bitte nicht so laut',
    connectionId: 'home',
  })

  const cancel = page.querySelector<HTMLButtonElement>('footer button')!
  await fire(cancel, new MouseEvent('click', { bubbles: true }))
  await submit(page)
  expect(useClientStore.getState().kickRequest).not.toBeNull()
  expect(invoke).toHaveBeenCalledOnce()

  await act(async () => refuse(new Error('Keine Berechtigung')))
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Keine Berechtigung')
  expect(reason().value).toBe('Bitte nicht so laut')
  await set(kick(8, 'Bob'))
  expect(reason().value).toBe('')
  expect(page.querySelector('[role="alert"]')).toBeNull()
})

test.each([
  { typed: '3600', seconds: 3600 },
  { typed: '', seconds: 0 },
])('a ban of "$typed" seconds is sent as $seconds, and closes the dialog', async ({ typed, seconds }) => {
  const { invoke } = connectBridge()
  const page = await draw(<BanClientDialog />)
  await set({ banRequest: { clientId: 7, nickname: 'Ada', connectionId: 'home' } })
  await type(page.querySelector('input[type="number"]')!, typed)
  await submit(page)
  expect(invoke).toHaveBeenCalledWith(
    'connection.banClient',
    expect.objectContaining({ clientId: 7, reason: '', durationSeconds: seconds }),
  )
  expect(page.querySelector('dialog')).toBeNull()
})

test('a wrong channel password can be typed again', async () => {
  connectBridge((name) => {
    if (name === 'connection.joinChannel') throw new Error('Channel-Passwort ist falsch')
  })
  const page = await draw(<ChannelPasswordDialog />)
  await set({ channelPasswordRequest: { channelId: 'ch-3', channelName: 'Keller' } })
  const join = page.querySelector<HTMLButtonElement>('[type="submit"]')!
  expect(page.textContent).toContain('Passwort für „Keller“ eingeben.')
  expect(join.disabled).toBe(true)
  await type(page.querySelector('input')!, 'geheim')
  await submit(page)
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Channel-Passwort ist falsch')
  expect(join.disabled).toBe(false)
})
