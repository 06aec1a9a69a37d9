// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { setContactStatus } from '../contacts/contacts.ts'
import { writeSetting } from '../settings/settings.ts'
import { client, connectToBoth, two } from '../testing/two-servers.ts'
import { loadWhisperHistory } from './history.ts'
import { isWhisperAccepted, pruneHistory } from './incoming.ts'

// Contacts, settings and history must not leak from one test into the next.
beforeEach(() => localStorage.clear())

/** On the second server. */
async function startWhispers() {
  const main = await connectToBoth({ 'voice.setWhisperTarget': (target) => target })
  main.served.push('voice.setWhisperTarget')
  const [root] = two.tree
  // Shows these people in the first channel of the second server. A name in capitals means that
  // this person is whispering: 'EVE' becomes the client 'eve' with the flag, 'eve' the same client
  // without it.
  const show = (...people: [clientId: number, name: string][]) => {
    const children = people.map(([id, name]) =>
      client(id, name.toLowerCase(), name === name.toUpperCase() ? ['whispering'] : []),
    )
    // Root and channel are copied, so the tree of the fixture stays as it was for other tests.
    const tree = [{ ...root!, children: [{ ...root!.children![0]!, children }] }]
    main.emit('connection.treeChanged', { connectionId: 'tab-2', tree })
  }
  return { ...main, show }
}
const names = () => loadWhisperHistory().map(({ nickname }) => nickname)

test('whoever whispers to us is noted once for each time, unless people want no word of it', async () => {
  const { state, show } = await startWhispers()
  show([5, 'EVE'], [6, 'BOB'])
  // Both began in the same change. They are noted in the order of the tree, each put in front, so
  // Bob ends up before Eve.
  expect([names(), state().whisperHistoryOpen]).toEqual([['bob', 'eve'], true])
  // Eve goes on whispering and is not noted again, or she would move to the front. Only Mal begins
  // here.
  show([5, 'EVE'], [6, 'bob'], [7, 'MAL'])
  show([5, 'eve'], [6, 'bob'], [7, 'mal'])
  setContactStatus('uid-mal', 'blocked')
  state().closeDialog('whisperHistoryOpen')
  // Mal is blocked by now, so this whisper neither opens the closed history nor is noted. Mal's
  // entry comes from the earlier one.
  show([5, 'eve'], [6, 'bob'], [7, 'MAL'])
  expect([names(), state().whisperHistoryOpen]).toEqual([['mal', 'bob', 'eve'], null])
  writeSetting('brondal.settings.whisper.autoOpenHistory', false)
  // Eve begins anew and moves to the front without a second entry. The panel stays closed because
  // its setting is off.
  show([5, 'EVE'])
  expect([names(), state().whisperHistoryOpen]).toEqual([['eve', 'mal', 'bob'], null])
})

test('an answer reaches whoever whispered, under whatever client id, and nobody else', async () => {
  const { state, show, invoke } = await startWhispers()
  show([5, 'EVE'])
  const [whisper] = loadWhisperHistory()
  const whisperedTo = () =>
    invoke.mock.calls
      .filter(([name]) => name === 'voice.setWhisperTarget')
      .map(([, target]) => (target as { userId: string }).userId)
  // Client id 5 now belongs to Bob and Eve has come back as 6, so an answer that relied on the old
  // id would reach the wrong person.
  show([5, 'bob'], [6, 'eve'])
  await state().answerWhisper(whisper!)
  expect([whisperedTo(), state().voiceState.whisperHeld]).toEqual([['u-6'], true])

  // She leaves, and the click ends what nobody hears any more.
  show([5, 'bob'])
  await state().answerWhisper(whisper!)
  expect(state().voiceState.whisperHeld).toBe(false)
  // The whisper has ended and Eve is away, so this only brings the notice.
  await state().answerWhisper(whisper!)
  // On the other server the serverKey of the entry does not match, which must not start a whisper
  // either.
  await state().setActiveConnection('tab-1')
  await state().answerWhisper(whisper!)
  expect(whisperedTo()).toEqual(['u-6'])
  expect(state().eventLog[0]?.text).toContain('eve ist gerade nicht auf diesem Server')
})

test('whoever is muted begins no whisper, and reads what to do', async () => {
  const { state, store, invoke } = await startWhispers()
  // Muted is set straight in the store, as no request to the main process is needed for it.
  store.setState(({ voiceState }) => ({ voiceState: { ...voiceState, muted: true } }))
  await state().handleContextAction('user.whisper', client(5, 'Eve'))
  expect(invoke.mock.calls.filter(([name]) => name === 'voice.setWhisperTarget')).toEqual([])
  expect([state().voiceState.whisperHeld, state().uiToast]).toEqual([
    false,
    'Dein Mikrofon ist hier stumm. Schalte es erst ein, dann kannst du flüstern.',
  ])
})

test.each([
  { rights: 'contacts-allow', accepted: [true, true, false] },
  { rights: 'contacts-deny', accepted: [false, true, false] },
  { rights: 'deny-all', accepted: [false, false, false] },
] as const)('with "$rights", a stranger, a friend and a pest are $accepted', ({ rights, accepted }) => {
  // Undefined stands for somebody without a contact setting, true for an allowed contact and false
  // for a denied one.
  expect([undefined, true, false].map((allowed) => isWhisperAccepted(rights, allowed))).toEqual(accepted)
})

test('old whispers are forgotten, and the history stays short', () => {
  const whisper = (minutesAgo: number) => ({
    nickname: '',
    uniqueId: '',
    serverKey: '',
    lastAt: -minutesAgo * 60_000,
  })
  // With now at 0 and a limit of 5 minutes, an age of exactly 300000 ms is still kept, while 5.1
  // minutes, or 306000 ms, is too old.
  expect(pruneHistory([whisper(0), whisper(5), whisper(5.1)], 5, 0)).toHaveLength(2)
  expect(
    pruneHistory(
      Array.from({ length: 41 }, () => whisper(0)),
      5,
      0,
    ),
  ).toHaveLength(40)
})
