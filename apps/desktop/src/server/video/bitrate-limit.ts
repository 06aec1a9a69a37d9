import { VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS } from '@brondal/shared/video/bitrate-limit.ts'
import type { VideoBroadcastPermissions } from '@brondal/shared/video/records.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const PERMISSION = 'i_video_max_kbps'
const ANSWER_TIMEOUT_MS = 2_000
const UNLIMITED = -1

/** In kbit/s. Null where the server has not told it. */
type Limit = number | null

/** What the server has answered in this channel. Another one may have another limit. */
const askedOf = keptForConnection(() => ({
  question: undefined as { limit: Limit; answered: Promise<void> } | undefined,
}))

/** The bits per second that the server lets through, where somebody wants so many; 0 wants the most. */
export function clampVideoBitrate(wanted: number, limit: Limit): number {
  if (limit === UNLIMITED) return wanted
  const most = (limit ?? VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS) * 1_000
  return Math.min(wanted || most, most)
}

export function videoBitrateLimit(session: Session): Limit {
  const told = session.model.neededPermissionsByName.get(PERMISSION)
  const limit = told ?? askedOf(session).question?.limit ?? null
  return limit === null ? null : Math.max(limit, UNLIMITED)
}

/** Not every server tells the limit by itself. It is asked once in each channel. */
export async function ensureVideoBitrateLimit(session: Session): Promise<void> {
  const { client, state, neededPermissionsByName } = session.model
  if (!client || state !== 'connected' || neededPermissionsByName.has(PERMISSION)) return
  const asked = askedOf(session)
  if (!asked.question) {
    const question = { limit: null as Limit, answered: Promise.resolve() }
    question.answered = askLimit(client).then((limit) => {
      question.limit = limit
    })
    asked.question = question
  }
  await asked.question.answered
}

export function forgetAskedBitrateLimit(session: Session): void {
  askedOf(session).question = undefined
}

export function videoPermissions(session: Session): VideoBroadcastPermissions {
  const { model, service } = session
  // A server that says nothing of them has no such right.
  const mayDo = (name: string) =>
    !model.neededPermissionsByName.has(name) || service.hasNeededPermission(name)
  return {
    screen: mayDo('b_video_screen'),
    camera: mayDo('b_video_camera'),
    maxKbps: videoBitrateLimit(session),
  }
}

async function askLimit(client: NativeProtocolClient): Promise<Limit> {
  try {
    const question = { permsid: PERMISSION }
    const rows = await client.execCommandWithResponse('permget', question, { timeoutMs: ANSWER_TIMEOUT_MS })
    const values = rows
      .filter(({ permsid, permname }) => (permsid ?? permname ?? PERMISSION) === PERMISSION)
      .map(({ permvalue, value }) => permvalue ?? value ?? '')
    const limit = values.findLast((value) => /^(-1|\d{1,9})$/.test(value.trim()))
    return limit === undefined ? null : Number(limit)
  } catch (error) {
    console.info('[rtc] the server does not tell its bitrate limit:', errorMessage(error))
    return null
  }
}
