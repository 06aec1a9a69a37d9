/*
 * Holds the marks that a client's row can show, such as talking or muted, and merges changes into
 * them.
 */
import type { ClientVisualState, SessionModel } from '../model/model.ts'

export function emptyClientVisualState(): ClientVisualState {
  return {
    talking: false,
    inputMuted: false,
    outputMuted: false,
    cameraLive: false,
    screenLive: false,
    whispering: false,
  }
}

/** Answers whether the client looks different now. */
export function changeVisualState(
  { clientVisualState }: SessionModel,
  clientId: number,
  changes: Partial<ClientVisualState>,
): boolean {
  // A client without stored marks starts from all false, so a change to false stores nothing and
  // answers false.
  const before = clientVisualState.get(clientId) ?? emptyClientVisualState()
  const after = { ...before, ...changes }
  const isChanged = Object.keys(before).some((mark) => before[mark as 'talking'] !== after[mark as 'talking'])
  if (isChanged) clientVisualState.set(clientId, after)
  return isChanged
}
