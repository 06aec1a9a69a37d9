// In which tab the microphone is open, after whatever people do. `audio.ts` does what these rules say, and people are
// heard there while the tab is connected (`speaking-tab.ts`).

/** What people have chosen for the sound of a tab. */
export type TabSound = { isMuted: boolean; isDeafened: boolean }

/** `isAstray`: people are elsewhere than they believe, and have not opened the microphone since. */
type Turn = TabSound & { tabId: string; isAway: boolean; isAstray: boolean }

/**
 * There is one microphone, and nothing opens it but what people do to it. These are the tabs in the order of their turns
 * with it. The last one has it, and when that closes, the one before has it again.
 *
 * There is always a turn: before the first tab and after the last one, it is that of the next.
 */
export type Turns = readonly Turn[]

const NEXT_TAB = ''
const NEW_TURN = { isAway: false, isAstray: false }

export const turnOfNextTab = ({ isMuted, isDeafened }: TabSound): Turns => [
  { ...NEW_TURN, tabId: NEXT_TAB, isMuted, isDeafened },
]

/** Whose turn it is. */
export const currentTurn = (turns: Turns): Turn => turns.at(-1)!

export const turnOf = (turns: Turns, tabId: string): Turn => turns.find((turn) => turn.tabId === tabId)!

export const isMicrophoneOpen = (turns: Turns) => wantToSpeak(turns) && !currentTurn(turns).isAstray

/** Whoever is astray in one tab wants to be heard in the others all the same. */
function wantToSpeak(turns: Turns): boolean {
  const { isMuted, isDeafened, isAway } = currentTurn(turns)
  return !isMuted && !isDeafened && !isAway
}

/** What others see of people in a tab. */
export function audioOf(turns: Turns, tabId: string) {
  const { isDeafened, isAway } = turnOf(turns, tabId)
  const isHeard = isMicrophoneOpen(turns) && currentTurn(turns).tabId === tabId
  return { inputMuted: !isHeard, outputMuted: isDeafened || isAway }
}

/**
 * A new tab takes an open microphone over, unless people whisper with it, or want to hear nothing in the tab that they
 * look at.
 */
export function openTab(turns: Turns, tabId: string, shownId: string, isWhispering = false): Turns {
  const { isMuted, isDeafened } = turnOf(turns, shownId)
  const tab = { ...NEW_TURN, tabId, isMuted, isDeafened }
  if (shownId === NEXT_TAB) return [tab]
  return wantToSpeak(turns) && !isDeafened && !isWhispering
    ? [...turns, { ...tab, isMuted: false }]
    : [{ ...tab, isMuted: true }, ...turns]
}

export function closeTab(turns: Turns, tabId: string): Turns {
  const others = turns.filter((turn) => turn.tabId !== tabId)
  const heir = others.at(-1)
  if (!heir) return turnOfNextTab(currentTurn(turns))
  // What is closed is handed on closed.
  const isClosed = currentTurn(turns).tabId === tabId && !wantToSpeak(turns)
  return isClosed ? others.with(-1, { ...heir, isMuted: true }) : others
}

/** Whoever mutes is heard nowhere, whichever tab they look at. */
export const mute = (turns: Turns, tabId: string): Turns =>
  turns.map((turn) =>
    turn.tabId === tabId || turn === currentTurn(turns) ? { ...turn, isMuted: true } : turn,
  )

/** Whoever wants to be heard in a tab hears the others there, too. */
export const unmute = (turns: Turns, tabId: string): Turns => [
  ...turns.filter((turn) => turn.tabId !== tabId),
  { ...turnOf(turns, tabId), isMuted: false, isDeafened: false, isAstray: false },
]

/** Whoever hears again, or is back, finds the microphone where they have opened it last. */
export const changeTurn = (
  turns: Turns,
  tabId: string,
  changes: { isDeafened: boolean } | { isAway: boolean } | { isAstray: boolean },
): Turns => turns.map((turn) => (turn.tabId === tabId ? { ...turn, ...changes } : turn))
