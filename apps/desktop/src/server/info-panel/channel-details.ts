import type { NotifyRow } from '../../protocol/rows.ts'
import { parseOptionalChannelId } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const ANSWER_MS = 8_000
const LATE_DESCRIPTION_MS = 800
const LOOK_AGAIN_MS = 40

/** Brings into the model what only this query tells of a channel. */
export async function fetchChannelProperties(core: Session, channelId: bigint): Promise<void> {
  const answer = await ask(core, 'channelinfo', channelId, ['notifychannelinfo', 'channelinfo'])
  if (!answer) return
  const { channel_description, ...properties } = answer
  // It is empty here for whoever may not read it, and on servers that tell it only when asked for it.
  store(core, channelId, channel_description ? answer : properties)
}

export async function fetchChannelDescription(core: Session, channelId: bigint): Promise<void> {
  const answer = await ask(core, 'channelgetdescription', channelId, [
    'notifychanneldescriptionchanged',
    'notifychanneldescription',
    'channelgetdescription',
    'channeldescription',
  ])
  if (!answer) return
  const { channel_description } = answer
  if (channel_description === undefined) await waitForDescription(core, channelId)
  else store(core, channelId, { channel_description })
}

/** Undefined when the server did not answer, or when the channel or the connection is gone meanwhile. */
async function ask(
  { model, service }: Session,
  command: string,
  channelId: bigint,
  notifications: string[],
): Promise<NotifyRow | undefined> {
  const { client } = model
  const rows = await service
    .execCommandCollectingNotifies(command, { cid: channelId }, { notifications, timeoutMs: ANSWER_MS })
    .catch(() => undefined)
  if (!rows || model.client !== client || !model.channelMap.has(channelId)) return undefined
  // Meanwhile somebody may have edited another channel.
  const itsRows = rows.filter(({ cid }) => cid === undefined || parseOptionalChannelId(cid) === channelId)
  return Object.assign({}, ...itsRows)
}

/** Goes through the model, which merges it into the channel as it is by now. */
function store({ service }: Session, channelId: bigint, properties: NotifyRow): void {
  if (Object.keys(properties).length === 0) return
  service.captureChannelDescription({ ...properties, cid: String(channelId) })
}

/** Some servers answer with nothing and send the description afterwards, as a change of the channel. */
async function waitForDescription({ model }: Session, channelId: bigint): Promise<void> {
  const until = performance.now() + LATE_DESCRIPTION_MS
  while (model.channelMap.get(channelId)?.description === '' && performance.now() < until) {
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS))
  }
}
