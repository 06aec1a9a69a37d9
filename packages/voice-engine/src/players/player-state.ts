import { PlayerState } from '../messages.ts'

const NAMES: Record<PlayerState, string> = {
  [PlayerState.BUFFERING]: 'buffering',
  [PlayerState.PLAYING]: 'playing',
  [PlayerState.STOPPING]: 'stopping',
  [PlayerState.STOPPED]: 'stopped',
}

/** As log lines name it. */
export function playerStateName(state: PlayerState | undefined): string {
  return state === undefined ? 'none' : NAMES[state]
}

/** Whether somebody in this state can be heard. */
export function isSpeakingPlayerState(state: PlayerState | undefined): boolean {
  return state === PlayerState.PLAYING || state === PlayerState.STOPPING
}
