import { expect, test } from 'vitest'
import { serverWith } from '../testing/test-server.ts'

test.each([
  { right: 'image', refused: 'Look: [IMG]https://x.example/a[/IMG]' },
  { right: 'image', refused: '[url]https://x.example/a.png?b[/url]' },
  { right: 'url', refused: '[url=https://x.example]here[/url]' },
  { right: 'any', refused: 'so [b]loud[/b]' },
])('without b_client_use_bbcode_$right nobody reads "$refused"', async ({ right, refused }) => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const say = (msg: string) => bert.ask('sendtextmessage', { targetmode: 3, target: 0, msg })
  await say(refused)
  await ada.ask('servergroupaddperm', { sgid: 3, permsid: `b_client_use_bbcode_${right}`, permvalue: 0 })
  await expect(say(refused)).rejects.toThrow('2568')
  await expect(bert.ask('clientpoke', { clid: ada.id, msg: refused })).rejects.toThrow('2568')
  const tent = { channel_name: 'Tent', channel_description: refused }
  await expect(bert.ask('channelcreate', tent)).rejects.toThrow('2568')
  await say('a.png [1] \\[img]x[/img] \\[url]x')
})
