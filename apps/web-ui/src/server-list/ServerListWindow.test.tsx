// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { TextInputDialogHost } from '../text-input/TextInputDialog.tsx'
import { ServerListWindow } from './ServerListWindow.tsx'

const home = {
  name: 'Home',
  ip: 'fe80::1',
  port: 9988,
  clients_online: 1,
  max_clients: 32,
  has_password: true,
  can_create_channels: true,
}
/**
 * The mocked bridge looks up its answers here by the name of the call. A name that is not listed
 * gets undefined.
 */
const answers: Record<string, unknown> = {
  'serverList.list': { ok: true, servers: [home] },
  'identities.list': [{ id: 'ada', name: 'Neue Identität' }],
  'identities.getActive': { id: 'ada', name: 'Neue Identität' },
  'connection.listTabs': { activeConnectionId: null, connections: [] },
}

beforeEach(() => {
  localStorage.clear()
  resetStore()
  // The test checks whether the window closes itself, so the call is replaced and recorded.
  vi.spyOn(window, 'close').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())

/**
 * With a detail of 2 a single dblclick event is sent, without the clicks that precede it in a
 * browser.
 */
const click = (target: Element, detail = 1) =>
  fire(target, new MouseEvent(detail === 2 ? 'dblclick' : 'click', { bubbles: true, detail }))
const buttonIn = (page: Element, text: string) =>
  [...page.querySelectorAll('button')].find((button) => button.textContent === text)!

test('who connects to a server of the list is asked for what it needs, and a refusal leaves the list open', async () => {
  // The handler below reads this variable at each call, so clearing it later lets the second
  // attempt through.
  let refusal: Error | undefined = new Error('Falsches Passwort')
  const { invoke } = connectBridge((name) => {
    if (name === 'connection.connect' && refusal) throw refusal
    return answers[name]
  })
  const page = await draw(
    <>
      <ServerListWindow />
      <TextInputDialogHost />
    </>,
  )
  // The dialog is looked up anew each time, because the password and the nickname are asked for
  // one after the other.
  const enter = async (text: string) => {
    await type(page.querySelector('dialog input')!, text)
    await click(
      buttonIn(page.querySelector('dialog')!, page.querySelector('dialog [type="submit"]')!.textContent),
    )
  }
  await click(page.querySelector('[data-row]')!, 2)
  await enter('secret')
  await enter('Ada')
  // The IPv6 address has to arrive in brackets, or its last group could not be told from the port.
  expect(invoke.mock.calls.find(([name]) => name === 'connection.connect')![1]).toMatchObject({
    address: '[fe80::1]:9988',
    password: 'secret',
    nickname: 'Ada',
    identityId: 'ada',
  })
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Falsches Passwort')
  expect(window.close).not.toHaveBeenCalled()

  // This time a single click selects the row and the button connects. Only the password is typed,
  // so the nickname must not be asked for again.
  refusal = undefined
  await click(page.querySelector('[data-row]')!)
  await click(buttonIn(page, 'Verbinden'))
  await enter('right')
  expect(window.close).toHaveBeenCalled()
})
