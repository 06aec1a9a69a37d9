import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'

/** Gives the window its store as it is at the start, with what the test needs. */
export function resetStore(state: Partial<ClientStore> = {}): void {
  useClientStore.setState({ ...useClientStore.getInitialState(), ...state }, true)
}
