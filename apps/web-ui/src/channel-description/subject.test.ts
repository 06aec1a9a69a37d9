// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { beforeEach, expect, test } from 'vitest'
import { connectToBoth, one } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

const lobby: TreeNode = { id: 'ch-1', type: 'channel', name: 'Lobby', parentId: null }

/**
 * Selects the lobby and asks to edit its description. `description` is what the server gives for
 * editing, with null for one that can't be read, and `shownDescription` is what people already
 * see. `texts` holds what the editing window was asked to open with.
 */
async function open(description: string | null, shownDescription = '') {
  const { served, invoke, state, emit } = await connectToBoth({
    'connection.getChannelEditDetails': () => ({ description }),
    'connection.getChannelInfo': () => ({ id: 'ch-1', description: shownDescription }),
  })
  served.push('app.openChannelDescriptionWindow')
  await state().selectNode('ch-1', 'channel')
  await state().handleContextAction('channel.editDescription', lobby)
  const asked = (name: string) =>
    invoke.mock.calls.filter((call) => call[0] === name).map(([, payload]) => payload)
  return { state, emit, asked, texts: asked('app.openChannelDescriptionWindow') }
}

test('people begin with the description that they see, else with what the server says', async () => {
  const shown = await open('from the server', 'shown')
  expect(shown.texts).toMatchObject([{ mode: 'server', channelId: 'ch-1', initialDescription: 'shown' }])
  // The server is not asked when a description is already shown. The second call to `open` leaves
  // the shown one empty, so there the server's text has to come in.
  expect(shown.asked('connection.getChannelEditDetails')).toEqual([])
  expect((await open('from the server')).texts).toMatchObject([{ initialDescription: 'from the server' }])
})

test('a description that cannot be read is not offered for editing', async () => {
  const { state, texts } = await open(null)
  expect(texts).toEqual([])
  expect(state().eventLog.at(-1)?.text).toContain('Die Beschreibung ließ sich nicht lesen')
})

test('a preview selects its channel, but not on another server, and ends with its connection', async () => {
  const { state, emit } = await open('')
  // The selection is moved off the channel first, or the test could not tell whether a preview
  // selects it.
  await state().selectNode('server-root', 'server')
  const preview = { channelId: 'ch-1', description: '[b]New[/b]' }
  // `tab-1` is not the tab on show: the preview is kept for later, but the selection must stay,
  // because `ch-1` may be a different channel here. The same preview for `tab-2` does select it.
  emit('app.channelDescriptionPreviewed', { ...preview, connectionId: 'tab-1' })
  expect([state().selectedNodeId, state().channelDescriptionPreview]).toMatchObject(['server-root', preview])
  emit('app.channelDescriptionPreviewed', { ...preview, connectionId: 'tab-2' })
  expect(state().selectedNodeId).toBe('ch-1')
  emit('app.channelDescriptionPreviewCleared', undefined)
  expect(state().channelDescriptionPreview).toBeNull()

  // The preview is opened anew because the event above has closed it. This time no event clears
  // it, so it has to be the new connection that does.
  emit('app.channelDescriptionPreviewed', { ...preview, connectionId: 'tab-2' })
  await state().connect({ address: one.address, nickname: 'Ada' })
  expect(state().channelDescriptionPreview).toBeNull()
})
