import { useClientStore } from '../store/client-store.ts'
import type { ClientStore } from '../subjects.ts'

/** Gives the window its store as it is at the start, with what the test needs. */
export function resetStore(state: Partial<ClientStore> = {}): void {
  useClientStore.setState({ ...useClientStore.getInitialState(), ...state }, true)
}
