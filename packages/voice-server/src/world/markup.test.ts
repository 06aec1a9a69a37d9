import { expect, test } from 'vitest'
import { serverWith } from '../testing/test-server.ts'

test.each([
  {
    right: 'image',
    refused: [
      'Look: [IMG]https://x.example/a[/IMG]',
      '[url]https://x.example/a.png?b[/url]',
      'me (http://x.example/a.png).',
      'http://x\\[img]http://x.example/a[/img]',
      '[img=1]http://x.example/a[/img]',
      '![me](http://x.example/a)',
    ],
  },
  {
    right: 'url',
    refused: [
      '[url=https://x.example]here[/url]',
      'http://x\\[url=http://x.example]here[/url]',
      '[code]\\[url=client://1/x]here[/url]',
      '[here](https://x.example)',
    ],
  },
  { right: 'any', refused: ['so [b]loud[/b]', 'so [B]loud', 'one[br]two', '[color=red]x'] },
])('without b_client_use_bbcode_$right nobody reads $refused', async ({ right, refused }) => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const say = (msg: string) => bert.ask('sendtextmessage', { targetmode: 3, target: 0, msg })
  for (const text of refused) await say(text)
  await ada.ask('servergroupaddperm', { sgid: 3, permsid: `b_client_use_bbcode_${right}`, permvalue: 0 })
  for (const text of refused) await expect(say(text), text).rejects.toThrow('2568')
  const [msg] = refused as [string]
  await expect(bert.ask('clientpoke', { clid: ada.id, msg })).rejects.toThrow('2568')
  const tent = { channel_name: 'Tent', channel_description: msg }
  await expect(bert.ask('channelcreate', tent)).rejects.toThrow('2568')
  await say('a.png [1] [AFK] [/shrug] \\[b] \\[img]x[/img] \\[url]x')
})
