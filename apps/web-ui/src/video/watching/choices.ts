import type { ClientStore } from '../../store/all-subjects.ts'
import { useWatching, type Watching } from './state.ts'

type Choices = Pick<Watching, 'declined' | 'audioMuted' | 'shareVolumes' | 'spotlightClientId'>

/** By server: on the next one, the same numbers mean other people. */
const choices = new Map<string, Choices>()

/** Whatever people have closed or silenced is so again when they come back to its server. */
export function changeServer(before: string, next: string): void {
  const { getState, getInitialState, setState } = useWatching
  choices.set(before, choicesOf(getState()))
  setState({ ...(choices.get(next) ?? choicesOf(getInitialState())), error: '' })
}

export const forgetChoices = () => choices.clear()

/** The same tab can go on to another one, and people come back in a new tab. */
export const serverOf = ({ activeConnectionId, serverInfo }: ClientStore): string =>
  serverInfo?.uniqueId ?? `${activeConnectionId}`

const choicesOf = ({ declined, audioMuted, shareVolumes, spotlightClientId }: Choices): Choices => ({
  ...{ declined, audioMuted, shareVolumes, spotlightClientId },
})
