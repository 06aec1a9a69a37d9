// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { optimisticBotInfo } from '../selection/placeholders.ts'
import { connectToBoth } from '../testing/two-servers.ts'

test('what others do with the player is shown at once', async () => {
  const bot = {
    ...optimisticBotInfo({ id: 'u-5', type: 'bot', name: 'Jukebox', parentId: 'ch-1' }),
    botDatabaseId: 50,
  }
  const { store, state, emit } = await connectToBoth({
    'connection.getBotInfo': () => ({ ...bot, playerState: 2 }),
  })
  await soon(async () => {
    // The player stays when somebody else is selected along with the bot.
    store.setState({ selectedNodeId: 'u-1', selectedNodeIds: ['u-5', 'u-1'], botInfo: bot })
    emit('musicBots.playerChanged', { connectionId: 'tab-2', botId: 'u-5' })
    // What the page has asked for while it connected may still come, and closes the player.
    await soon(() => expect(state().botInfo?.playerState).toBe(2))
  })
})
