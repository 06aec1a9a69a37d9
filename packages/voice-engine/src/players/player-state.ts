import { PlayerState } from '../messages.ts'

/** Whether somebody in this state can be heard. */
export function isSpeakingPlayerState(state: PlayerState | undefined): boolean {
  return state === PlayerState.PLAYING || state === PlayerState.STOPPING
}
