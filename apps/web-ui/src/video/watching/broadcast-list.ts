import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { isServed } from '../../bridge/brondal.ts'
import { readInOrder } from '../../store/event-gate.ts'
import type { GetClientState } from '../../store/subject.ts'

export type BroadcastListStore = {
  /** What is shared in the own channel of the shown tab, own pictures included. */
  videoBroadcasts: readonly VideoBroadcastEntry[]
}

/** For a tab that has just been chosen. From then on, each change is told. */
export async function readBroadcasts(get: GetClientState): Promise<void> {
  if (!isServed('media.listBroadcasts')) return
  await readInOrder(async () => {
    const { ask, show } = get().shownTab()
    // On the next server the same numbers mean somebody else's camera: then `show` drops them.
    show({ videoBroadcasts: await ask('media.listBroadcasts') })
  })
}
