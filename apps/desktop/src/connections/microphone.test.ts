import { expect, test } from 'vitest'
import {
  audioOf,
  changeTurn,
  closeTab,
  currentTurn,
  isMicrophoneOpen,
  mute,
  openTab,
  type Turns,
  turnOfNextTab,
  unmute,
} from './microphone.ts'

type Step = (turns: Turns, tabId: string, shownId: string) => Turns

const STEPS: Record<string, Step> = {
  open: openTab,
  close: closeTab,
  mute,
  unmute,
  deafen: (turns, tabId) => changeTurn(turns, tabId, { isDeafened: true }),
  undeafen: (turns, tabId) => changeTurn(turns, tabId, { isDeafened: false }),
  leave: (turns, tabId) => changeTurn(turns, tabId, { isAway: true }),
  return: (turns, tabId) => changeTurn(turns, tabId, { isAway: false }),
  stray: (turns, tabId) => changeTurn(turns, tabId, { isAstray: true }),
}
/** All that can open a microphone that people have closed. */
const OPENING = ['unmute', 'undeafen', 'return']

test.each<{ when: string; steps: string; heardIn: string | null }>([
  { when: 'a second server opens', steps: 'open a, open b', heardIn: 'b' },
  { when: 'it closes, or is never reached', steps: 'open a, open b, close b', heardIn: 'a' },
  { when: 'people had muted it', steps: 'open a, mute a, open b', heardIn: null },
  { when: 'it was muted before the start', steps: 'mute , open a, open b', heardIn: null },
  { when: 'people unmute the second one', steps: 'open a, mute a, open b, unmute b', heardIn: 'b' },
  { when: 'that one closes', steps: 'open a, mute a, open b, unmute b, close b', heardIn: null },
  { when: 'it was muted where it closes', steps: 'open a, open b, mute b, close b', heardIn: null },
  { when: 'people take it back', steps: 'open a, open b, unmute a', heardIn: 'a' },
  { when: 'they close that one', steps: 'open a, open b, unmute a, close a', heardIn: 'b' },
  { when: 'one closes that does not have it', steps: 'open a, open b, close a', heardIn: 'b' },
  { when: 'the last of three closes', steps: 'open a, open b, open c, close c', heardIn: 'b' },
  { when: 'the middle one had closed', steps: 'open a, open b, open c, close b, close c', heardIn: 'a' },
  { when: 'a third one opens beside a silent one', steps: 'open a, open b, look a, open c', heardIn: 'c' },
  { when: 'people mute while they look elsewhere', steps: 'open a, open b, mute a', heardIn: null },
  { when: 'all have closed', steps: 'open a, open b, close b, mute a, close a, open c', heardIn: null },

  { when: 'people are back from away', steps: 'open a, leave a, return a', heardIn: 'a' },
  { when: 'a server opens while they are away', steps: 'open a, leave a, open b', heardIn: null },
  { when: 'they are back in the first one', steps: 'open a, leave a, open b, return a', heardIn: 'a' },
  { when: 'they close where they are away', steps: 'open a, open b, leave b, close b', heardIn: null },
  {
    when: 'they speak elsewhere by then',
    steps: 'open a, leave a, open b, unmute b, return a',
    heardIn: 'b',
  },
  { when: 'people hear again', steps: 'open a, deafen a, undeafen a', heardIn: 'a' },
  { when: 'they had muted before', steps: 'open a, mute a, deafen a, undeafen a', heardIn: null },
  {
    when: 'a server opens while they are deaf',
    steps: 'open a, deafen a, open b, undeafen b',
    heardIn: null,
  },
  { when: 'only a silent tab is deaf', steps: 'open a, open b, deafen a, undeafen a, close b', heardIn: 'a' },
  { when: 'people unmute while they are deaf', steps: 'open a, mute a, deafen a, unmute a', heardIn: 'a' },

  { when: 'they are elsewhere than they believe', steps: 'open a, stray a', heardIn: null },
  { when: 'they have read it', steps: 'open a, stray a, unmute a', heardIn: 'a' },
  { when: 'they go on to another server', steps: 'open a, stray a, open b', heardIn: 'b' },
  { when: 'they come back from there', steps: 'open a, stray a, open b, close b', heardIn: null },
  { when: 'they leave for where they were', steps: 'open a, open b, stray b, close b', heardIn: 'a' },
  { when: 'they leave, and enter another one', steps: 'open a, stray a, close a, open c', heardIn: 'c' },
])('where people are heard when $when: $steps', ({ steps, heardIn }) => {
  let turns = turnOfNextTab({ isMuted: false, isDeafened: false })
  let shownId = ''
  for (const step of steps.split(', ')) {
    const [what, tabId] = step.split(' ') as [string, string]
    const wasOpen = isMicrophoneOpen(turns) || currentTurn(turns).isAstray
    turns = STEPS[what]?.(turns, tabId, shownId) ?? turns
    if (!wasOpen && isMicrophoneOpen(turns)) expect(OPENING).toContain(what)
    shownId = turns.some((turn) => turn.tabId === tabId) ? tabId : currentTurn(turns).tabId
  }
  const heard = turns.filter(({ tabId }) => !audioOf(turns, tabId).inputMuted)
  expect(heard.map(({ tabId }) => tabId)).toEqual(heardIn ? [heardIn] : [])
})
