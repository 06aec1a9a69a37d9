// @vitest-environment jsdom
import { PERMISSIONS } from '@brondal/plugin-host/permissions.ts'
import type { PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { act } from 'react'
import { expect, test } from 'vitest'
import { pendingConfirmation, settleConfirmation } from '../dialogs/confirm.ts'
import { ExtensionsSettings } from '../extensions/ExtensionsSettings.tsx'
import { pluginsMenu } from '../menu-bar/plugins-menu.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { pluginKind } from './extension-kind.tsx'
import { switchPlugin } from './manage-plugins.ts'

const starter: PluginListEntry = {
  id: 'starter',
  name: 'Starter',
  version: '1.0',
  permissions: [],
  entry: 'main.js',
  enabled: true,
  path: '/plugins/starter',
  running: false,
  canOpenUi: false,
  problem: 'Code 1',
  refused: [{ kind: 'program', resource: 'game' }],
  isUnfenced: false,
}

test('a plugin leaves its fence only when people have read what that means', async () => {
  const { emit, invoke } = connectBridge((name) => (name === 'plugins.list' ? [starter] : []))
  resetStore()
  const page = await draw(<ExtensionsSettings kinds={[{ ...pluginKind, type: 'plugin' }]} />)
  const texts = () => [...page.querySelectorAll('li small')].map(({ textContent }) => textContent)
  expect(texts()).toEqual([
    'Plugin · v1.0',
    'Läuft nicht: Code 1',
    'Nicht erlaubt: das Programm „game“ starten',
  ])

  const answer = async (isMeant: boolean) => {
    await act(async () => page.querySelector<HTMLElement>('[aria-label="Starter: Erlauben…"]')!.click())
    expect(pendingConfirmation()!.asked.question).toContain('deine Passwörter lesen')
    await act(async () => settleConfirmation(pendingConfirmation()!.id, isMeant))
    return invoke.mock.calls.filter(([name]) => name === 'plugins.setFence')
  }
  expect(await answer(false)).toEqual([])
  expect(await answer(true)).toMatchObject([['plugins.setFence', { id: 'starter', isUnfenced: true }]])
  await act(async () =>
    emit('plugins.changed', [{ ...starter, problem: undefined, refused: [], isUnfenced: true }]),
  )
  expect(texts()).toEqual(['Plugin · v1.0', 'Darf alles'])
})

test('people read what a plugin may do before they switch it on, and again when it may do more', async () => {
  const { invoke } = connectBridge()
  localStorage.clear()
  const greeter = { ...starter, name: 'Greeter', enabled: false }
  /** Answers what people were asked, and whether the plugin runs then. */
  async function switchOn(permissions: string[], isMeant = true) {
    invoke.mockClear()
    const switched = switchPlugin({ ...greeter, permissions })
    const question = pendingConfirmation()
    if (question) settleConfirmation(question.id, isMeant)
    await switched
    return [question?.asked.question, invoke.mock.calls.length > 0]
  }
  const renames = '„Greeter“ aktivieren? Das Plugin darf dann: deinen Nickname ändern'
  const moves = 'dich in andere Channels verschieben'
  expect(await switchOn(['of.its.own'])).toEqual([undefined, true])
  expect(await switchOn(['connection.nickname'], false)).toEqual([`${renames}.`, false])
  expect(await switchOn(['connection.nickname'])).toEqual([`${renames}.`, true])
  expect(await switchOn(['connection.nickname'])).toEqual([undefined, true])
  const both = ['connection.nickname', 'connection.move']
  expect(await switchOn(both)).toEqual([`${renames} und ${moves}.`, true])

  for (const permission of Object.values(PERMISSIONS).flatMap((calls) => Object.values(calls))) {
    localStorage.clear()
    expect(await switchOn([permission], false), permission).toEqual([expect.any(String), false])
  }
})

test('the keyboard stays with a plugin that is switched off, and goes on at the next one when it is gone', async () => {
  const other = { ...starter, id: 'other', name: 'Other' }
  const { emit } = connectBridge((name) =>
    name === 'plugins.list' ? [starter, other] : new Promise(() => {}),
  )
  resetStore()
  const page = await draw(<ExtensionsSettings kinds={[{ ...pluginKind, type: 'plugin' }]} />)
  const button = page.querySelector<HTMLButtonElement>('[aria-label="Starter: Deaktivieren"]')!
  button.focus()
  await act(async () => button.click())
  // The browser takes the keyboard away from what is disabled.
  expect(button.disabled).toBe(false)
  await act(async () => emit('plugins.changed', [{ ...starter, enabled: false }, other]))
  expect(document.activeElement?.ariaLabel).toBe('Starter: Aktivieren')
  await act(async () => emit('plugins.changed', [other]))
  expect(document.activeElement?.ariaLabel).toBe('Other: Deinstallieren')
})

test.each([
  { when: 'there is none', plugins: [], entries: ['Keine Plugins mit Oberfläche (aus)'] },
  { when: 'it has no window', plugins: [starter], entries: ['Keine Plugins mit Oberfläche (aus)'] },
  { when: 'it has one', plugins: [{ ...starter, canOpenUi: true }], entries: ['Starter'] },
])('the menu of the plugins when $when', ({ plugins, entries }) => {
  const t = (key: string) => (key === 'menu.extras.pluginsEmpty' ? 'Keine Plugins mit Oberfläche' : key)
  const { children = [] } = pluginsMenu({ t, plugins } as never)
  expect(children.flat().map(({ label, disabled }) => label + (disabled ? ' (aus)' : ''))).toEqual(entries)
})
