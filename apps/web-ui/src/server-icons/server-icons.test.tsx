// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { act, useState } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { resetStore } from '../testing/store.ts'
import { one, two } from '../testing/two-servers.ts'
import { IconSelectButton } from './IconSelectButton.tsx'
import { IconViewerWindow } from './IconViewerWindow.tsx'

/**
 * React listens at the root, so the event has to bubble. Its `detail` is 0, which
 * `IconSelectButton` takes for the keyboard.
 */
const click = (element: Element) => fire(element, new MouseEvent('click', { bubbles: true }))

test('a picked icon goes to the group that it was picked for, whatever is chosen by then', async () => {
  resetStore({ activeConnectionId: 'home' })
  const { invoke, emit } = connectBridge()
  const changes: string[] = []
  let choose = (_group: string) => {}
  function Editor() {
    const [group, setGroup] = useState('Admins')
    // Hands the setter out on each render, so the test can change the group from outside.
    choose = setGroup
    // `onChange` closes over the group of its render, which is how a pick begun for Admins stays
    // theirs.
    return <IconSelectButton iconId={-1} onChange={(iconId) => changes.push(`${group} ${iconId}`)} />
  }
  const page = await draw(<Editor />)
  const openMenu = () => click(page.querySelector('[aria-haspopup]')!)
  const entries = () => [...page.querySelectorAll('[role="menuitem"]')]

  await openMenu()
  expect(entries().map(({ textContent }) => textContent)).toEqual(['Edit icon', 'Remove icon'])
  await click(entries()[0]!)
  const [, asked] = invoke.mock.lastCall as [string, { source: string }]
  // -1 >>> 0 is 4294967295, the unsigned form that the viewer gets.
  expect(asked).toEqual({ select: true, iconId: 4_294_967_295, source: expect.any(String) })

  await act(async () => choose('Guests'))
  // The first pick has no source and the second a foreign one, so both are ignored. Only the
  // third, with the source of this button's own request, counts.
  emit('serverIcons.picked', { iconId: 5000 })
  emit('serverIcons.picked', { iconId: 5000, source: 'another button' })
  emit('serverIcons.picked', { iconId: 5000, source: asked.source })
  await openMenu()
  await click(entries()[1]!)
  // The pick used the function from when it began, while removing, clicked after the switch, used
  // the current one.
  expect(changes).toEqual(['Admins 5000', 'Guests 0'])
})

test('with another server in front, nothing of the one before is deleted, and nothing meant for that is uploaded', async () => {
  resetStore()
  window.location.hash = '#icon-viewer'
  const main = connectServerTabs([one, two], {
    'app.showOpenDialog': () => '/home/ada/icon.png',
    'serverIcons.list': (_, tab) => ({
      serverUniqueId: `${tab}`,
      icons: [{ id: tab === 'tab-1' ? 5000 : 6000 }],
    }),
  })
  const { connect } = useClientStore.getState()
  await connect({ address: one.address, nickname: 'Ada' })
  const page = await draw(<IconViewerWindow />)
  const icons = () => [...page.querySelectorAll('[title^="Icon "]')]
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
  const deleteButton = () => button('Delete')
  await soon(() => expect(icons()).toHaveLength(1))
  await click(icons()[0]!)
  expect(deleteButton().disabled).toBe(false)

  // Holding the answer back makes the time between the switch and the new list visible: the dialog
  // has begun anew, without icons and with nothing to delete.
  const answer = main.holdBack('serverIcons.list')
  await act(() => connect({ address: two.address, nickname: 'Ada', newTab: true }))
  expect([icons(), deleteButton().disabled]).toEqual([[], true])
  await act(async () => answer())
  expect(icons().map((icon) => icon.getAttribute('title'))).toEqual(['Icon 6000'])
  expect(deleteButton().disabled).toBe(true)

  // The file dialog is still open when the other server comes to the front. The path chosen then
  // was meant for the server before, so no upload may follow.
  const choose = main.holdBack('app.showOpenDialog')
  await click(button('Upload'))
  await act(() => connect({ address: one.address, nickname: 'Ada' }))
  await act(async () => choose())
  expect(main.invoke.mock.calls.map(([name]) => name)).not.toContain('serverIcons.upload')
})
