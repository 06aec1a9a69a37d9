// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { ConnectForm } from './ConnectForm.tsx'

const connect = vi.fn()
const onClose = vi.fn()
const server = (address: string) => ({ serverInfo: { address } }) as Partial<ClientStore>

beforeEach(() => {
  localStorage.clear()
  vi.resetAllMocks()
  resetStore({ connect })
})

async function open({ identity = 'Neue Identität' } = {}) {
  const { invoke, served } = connectBridge((name) => {
    if (name === 'identities.list')
      return [
        { id: 'a', name: identity },
        { id: 'b', name: 'Zoë' },
      ]
    if (name === 'identities.getActive') return { id: 'a', name: identity }
    if (name === 'bookmarks.list') return [{ address: 'localhost' }]
  })
  served.push('bookmarks.list', 'voice.setInputDevice')
  const page = await draw(<ConnectForm onClose={onClose} />)
  const [address, nickname] = page.querySelectorAll('input')
  const submit = () =>
    fire(page.querySelector('form')!, new SubmitEvent('submit', { bubbles: true, cancelable: true }))
  return { page, invoke, address: address!, nickname: nickname!, submit }
}

test('the first connect takes a nickname and Enter', async () => {
  const { page, invoke, address, submit } = await open()
  expect(address.value).toBe('localhost')
  await submit()
  expect(connect).not.toHaveBeenCalled()

  const prompt = page.querySelector('dialog')!
  await type(prompt.querySelector('input')!, ' Marlene ')
  await fire(prompt.querySelector('form')!, new SubmitEvent('submit', { bubbles: true, cancelable: true }))
  // The window takes a moment to close.
  await submit()
  const wanted = { address: 'localhost', nickname: 'Marlene', identityId: 'a', newTab: false }
  expect(connect).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(wanted))
  expect(invoke).toHaveBeenCalledWith('identities.rename', { id: 'a', name: 'Marlene' })
  expect(onClose).toHaveBeenCalledOnce()
})

test.each([
  { where: 'in the connect window', hasFocus: true },
  { where: 'in another program by then', hasFocus: false },
])('whoever is $where when they arrive has the keyboard where they need it', async ({ hasFocus }) => {
  window.location.hash = '#connect'
  vi.spyOn(document, 'hasFocus').mockReturnValue(hasFocus)
  const { invoke, submit } = await open({ identity: 'Ada' })
  await submit()
  await soon(() => expect(onClose).toHaveBeenCalledOnce())
  const names = invoke.mock.calls.map(([name]) => name)
  expect(names.includes('app.focusMainWindow')).toBe(hasFocus)
  window.location.hash = ''
})

test('a failed connect keeps what people typed, though it changes the active server and back', async () => {
  useClientStore.setState(server('old.example'))
  const { page, address, nickname, submit } = await open({ identity: 'Ada' })
  expect([address.value, nickname.value]).toEqual(['old.example', 'Ada'])

  connect.mockImplementationOnce(async () => {
    useClientStore.setState(server('new.example'))
    throw new Error("Error invoking remote method 'connection.connect': Error: Server ist voll")
  })
  await type(address, 'new.example')
  await type(nickname, 'Ada L.')
  // People look at another tab meanwhile.
  await act(async () => useClientStore.setState(server('other.example')))
  expect(address.value).toBe('new.example')
  await submit()
  await act(async () => useClientStore.setState(server('old.example')))
  expect(page.querySelector('[role=alert]')?.textContent).toBe('Server ist voll')
  expect([address.value, nickname.value]).toEqual(['new.example', 'Ada L.'])
  expect(onClose).not.toHaveBeenCalled()

  await type(address, '  ')
  await submit()
  expect(page.querySelector('[role=alert]')?.textContent).toBe('Serveradresse ist erforderlich.')
  expect(connect).toHaveBeenCalledOnce()
})

test('whoever cannot come as their account sees who they can be instead', async () => {
  localStorage.setItem('brondal.settings.profiles.defaultId', 'forum-7')
  const { page, submit } = await open({ identity: 'Ada' })
  connect.mockRejectedValueOnce(new Error('Forum-Sitzung fehlt'))
  await submit()
  const [identity] = page.querySelectorAll('select')
  const names = [...identity!.options].map(({ text }) => text)
  expect([identity!.value, names]).toEqual(['forum-7', ['Ada', 'Zoë', '(unbekannt)']])
})

test('the chosen identity and audio profile count once people are there', async () => {
  const setVoiceMode = vi.fn()
  useClientStore.setState({ setVoiceMode })
  const { page, submit } = await open({ identity: 'Ada' })
  await fire(page.querySelector('[aria-expanded]')!, new MouseEvent('click', { bubbles: true }))
  for (const choice of ['b', 'default']) {
    const select = page.querySelector(`option[value="${choice}"]`)!.closest('select')!
    select.value = choice
    await fire(select, new Event('change', { bubbles: true }))
  }
  const chosen = () => [localStorage.getItem('brondal.settings.profiles.defaultId'), setVoiceMode.mock.calls]
  await submit()
  expect(chosen()).toEqual([null, []])
  await act(async () => connect.mock.lastCall![0].onArrival())
  expect(chosen()).toEqual(['b', [[false, false, 50]]])
})
