// @vitest-environment jsdom

import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { connectToBoth } from '../../testing/two-servers.ts'

test('a camera of the last server is not taken for one of the next', async () => {
  const main = await connectToBoth({
    'media.listBroadcasts': (_, tab) => [{ clientId: 5, type: 0, broadcastId: tab === 'tab-1' ? 1 : 2 }],
  })
  main.served.push('media.listBroadcasts')
  const answer = main.holdBack('media.listBroadcasts')
  const choices = [main.state().setActiveConnection('tab-1')]
  await soon(() => expect(main.invoke).toHaveBeenCalledWith('media.listBroadcasts', undefined, 'tab-1'))
  choices.push(main.state().setActiveConnection('tab-2'))
  expect(main.state().videoBroadcasts).toEqual([])
  answer()
  await Promise.all(choices)
  expect(main.state().videoBroadcasts).toEqual([{ clientId: 5, type: 0, broadcastId: 2 }])
})
