// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import { ChannelTree } from './ChannelTree.tsx'

beforeEach(() => resetStore({ connectionState: 'connected' }))

const drawTree = async (flags: string[]) => {
  useClientStore.setState({ tree: [client(1, 'Ada', flags)] })
  return draw(<ChannelTree isConnected>{null}</ChannelTree>)
}

test.each([
  { flags: ['self', 'can-talk'], icons: ['#client-player_off', '#client-default'] },
  {
    flags: ['self', 'can-talk', 'input-muted'],
    icons: ['#client-input_muted', '#client-activate_microphone'],
  },
])('no microphone is lit that is muted: $flags', async ({ flags, icons }) => {
  const page = await drawTree(flags)
  expect([...page.querySelectorAll('use')].map((icon) => icon.getAttribute('href'))).toEqual(icons)
})

test('whoever takes a name that somebody has reads why they keep theirs', async () => {
  connectBridge((name) => {
    if (name === 'connection.setOwnNickname') throw new Error('Schon vergeben')
  })
  const page = await drawTree(['self'])
  const tree = page.querySelector('[role=tree]')!
  await act(async () => tree.dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', bubbles: true })))
  await type(page.querySelector('input')!, 'Bert')
  await act(async () =>
    page.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })),
  )
  expect(useClientStore.getState().eventLog).toMatchObject([{ text: 'Schon vergeben', level: 'error' }])
})
