// @vitest-environment jsdom
import type { UpdaterStatus } from '@brondal/shared/updates/records.ts'
import { act } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { askAtStart } from '../first-run/start-question.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { ClientUpdaterWindow } from './ClientUpdaterWindow.tsx'
import { updates } from './subject.ts'
import { UpdateSettingsGroup } from './UpdateSettingsGroup.tsx'

/**
 * A complete status, from which the tests change single fields.
 */
const available: UpdaterStatus = {
  phase: 'available',
  currentVersion: '2.0.0',
  currentTimestamp: 1,
  latestVersion: '2.0.1',
  message: 'Version 2.0.1 ist bereit.',
  channel: 'release',
  canUpdate: true,
}
/**
 * It has to bubble, because React listens at the root and not at the button.
 */
const click = () => new MouseEvent('click', { bubbles: true })
const buttons = (page: HTMLElement) =>
  [...page.querySelectorAll('button')].map(({ textContent }) => textContent)

// The last entry of `offered` is also the button that should have the focus: the primary one where
// it exists, otherwise the close button.
test.each<{ phase: UpdaterStatus['phase']; message?: string; title: string; offered: string[] }>([
  { phase: 'available', title: 'Update verfügbar', offered: ['Schließen', 'Jetzt aktualisieren'] },
  { phase: 'upToDate', title: 'Client ist aktuell', offered: ['Schließen'] },
  { phase: 'unavailable', message: 'Nicht hier.', title: 'Update nicht möglich', offered: ['Schließen'] },
  {
    phase: 'error',
    message: 'Stille.',
    title: 'Update fehlgeschlagen',
    offered: ['Schließen', 'Erneut versuchen'],
  },
])('people read "$title" and can choose between $offered', async ({ phase, message, title, offered }) => {
  // Answers each call with the same status, whatever is asked.
  connectBridge(() => ({ ...available, phase, message }))
  const page = await draw(<ClientUpdaterWindow />)
  expect(page.querySelector('h1')!.textContent).toBe(title)
  // A message of the main process takes the place of the text for the phase.
  if (message) expect(page.querySelector('[role=status]')!.textContent).toContain(message)
  expect(buttons(page)).toEqual(offered)
  expect(document.activeElement?.textContent).toBe(offered.at(-1))
})

test('an update is started once, tells why it has failed, and can be tried again', async () => {
  // It has opened by itself, and takes the keyboard only once people have used it.
  location.hash = 'updater?unasked=1'
  // All tests here share one `location`. The hash is put back even if this test fails, or later
  // windows would count as unasked.
  onTestFinished(() => {
    location.hash = ''
  })
  // Replaced so that nothing is really closed and a call can be noticed.
  const close = vi.spyOn(window, 'close').mockReturnValue()
  // Stays open until the test rejects it, which keeps the update running in the meantime.
  const download = Promise.withResolvers<never>()
  const { invoke, emit } = connectBridge((name) =>
    name === 'updater.download' ? download.promise : available,
  )
  const page = await draw(<ClientUpdaterWindow />)
  const action = page.querySelector<HTMLElement>('.primary')!
  // Focused by hand, because a window that opened by itself doesn't take the keyboard.
  action.focus()
  await fire(action, click())
  // The second click and Escape both meet a running update, so there must be one download and no
  // closing.
  await fire(action, click())
  await fire(document.body, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(invoke.mock.calls.filter(([name]) => name === 'updater.download')).toHaveLength(1)
  expect(close).not.toHaveBeenCalled()
  expect(buttons(page)).toEqual(['Bitte warten…', 'Bitte warten…'])

  // 0.424 times 100 is rounded to 42.
  await act(async () => emit('updater.progressed', { message: 'Wird heruntergeladen…', progress: 0.424 }))
  expect(page.textContent).toContain('42 %')
  // The same failure arrives as an event, as a status and as the rejected call. Together they must
  // leave one alert with the text named once.
  await act(async () => {
    emit('updater.logged', { type: 'error', message: 'one\ntwo' })
    emit('updater.failed', { ok: false, error: 'Die Platte ist voll.' })
    emit('updater.statusChanged', { ...available, phase: 'error', message: 'Die Platte ist voll.' })
    download.reject(new Error('Die Platte ist voll.'))
  })
  expect(page.querySelector('[role=alert]')!.textContent).toBe('Fehlgeschlagen: Die Platte ist voll.')
  // One entry with two lines becomes two lines of the log, each with its own time.
  expect(page.querySelector('pre')!.textContent).toMatch(/^<\d\d:\d\d:\d\d> one\n<\d\d:\d\d:\d\d> two$/)

  // The keyboard is still where it was.
  expect(document.activeElement).toBe(action)
  // The button now means retry. It checks again, and the events that follow play the course of
  // that check.
  await fire(action, click())
  for (const phase of ['checking', 'available'] as const)
    await act(async () => emit('updater.statusChanged', { ...available, phase }))
  expect(buttons(page)).toEqual(['Schließen', 'Jetzt aktualisieren'])
  // The button is absent while checking, so this one is new and got its focus from the window. It
  // may do so now because the click counted as asking for it.
  expect(document.activeElement?.textContent).toBe('Jetzt aktualisieren')
})

test('a window that opens during an update shows it', async () => {
  // No progress event is sent: the phase in the first status is enough to show the bar.
  connectBridge(() => ({ ...available, phase: 'downloading' }))
  const page = await draw(<ClientUpdaterWindow />)
  expect(page.querySelector('progress')).not.toBeNull()
})

test('the settings show the channel that holds, whoever has changed it', async () => {
  // Reading the channel works, but each other call is refused, as during an update.
  const { emit } = connectBridge((name) => {
    if (name === 'updater.getChannel') return { channel: 'release', releaseChannelEnabled: true }
    throw new Error('Ein Update läuft bereits.')
  })
  const page = await draw(<UpdateSettingsGroup />)
  const channel = page.querySelector('select')!
  expect(channel.value).toBe('release')
  channel.value = 'beta'
  // The select is controlled, and a refused choice changes no state, so React puts it back to
  // `release`.
  await fire(channel, new Event('change', { bubbles: true }))
  expect([channel.value, page.querySelector('[role=alert]')!.textContent]).toEqual([
    'release',
    'Ein Update läuft bereits.',
  ])
  // Stands for a change made in another window, which arrives as an event without any choice here.
  await act(async () => emit('updater.statusChanged', { ...available, channel: 'beta' }))
  expect(channel.value).toBe('beta')
})

test('new people hear of a newer version only when they have answered who they are', async () => {
  const { invoke, served } = connectBridge(() => ({ id: 'me', name: 'Standard Identität' }))
  // `updates.started` makes no offer unless the bridge serves this call.
  served.push('updater.offer')
  const nickname = Promise.withResolvers<string>()
  const ask = vi.fn(() => nickname.promise)
  // The question is pending before `updates.started` runs, so `offerUpdate` has an answer to wait
  // for.
  const asking = askAtStart(ask)
  const { setState, getState } = useClientStore
  updates.started!(setState, getState, Promise.resolve())
  // Only once the question has been asked does the missing offer below say anything.
  await vi.waitFor(() => expect(ask).toHaveBeenCalled())
  expect(invoke).not.toHaveBeenCalledWith('updater.offer', undefined)
  // The answer lets `startAnswer` finish, and the offer follows a little later, hence the
  // `waitFor`.
  nickname.resolve('Ada')
  await asking
  await vi.waitFor(() => expect(invoke).toHaveBeenCalledWith('updater.offer', undefined))
})
