import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { setAppLocale } from '../i18n/app-locale.ts'
import { newClientEntry } from '../session/clients/entry.ts'

test('people in a channel are sorted anew for those who change their language', async () => {
  const registry = openTestRegistry()
  onTestFinished(async () => {
    await setAppLocale('de')
    await registry.close()
  })
  const { service, model } = registry.connections.openTab().session
  service.captureChannelListEntry({ cid: '1', pid: '0', channel_order: '0', channel_name: 'Lobby' })
  for (const [id, nickname] of ['Çiğdem', 'Cora'].entries())
    model.clientMap.set(id, { ...newClientEntry(id), nickname, channelID: 1n })
  model.channelsInitialized = true
  service.requestTreeRebuild()

  await soon(() => expect(peopleIn(model.tree)).toEqual(['Çiğdem', 'Cora']))
  await registry.ask('app.setLanguage', { language: 'tr' })
  await soon(() => expect(peopleIn(model.tree)).toEqual(['Cora', 'Çiğdem']))
})

const peopleIn = (tree: TreeNode[]): string[] =>
  tree.flatMap(({ type, name, children = [] }) => (type === 'user' ? [name] : peopleIn(children)))
