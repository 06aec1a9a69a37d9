import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { isCommandTimeoutError } from '../../protocol/errors.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const keptComplaints = keptForConnection(() => new Set<TextKey>())

/**
 * Asks what people have not asked for themselves. Answers whether it succeeded; the log tells why not, but not again
 * every few seconds.
 */
export async function execDuradAroCommand(
  session: Session,
  name: string,
  values: CommandValues,
  failure: TextKey,
): Promise<boolean> {
  const { model, service } = session
  const { client } = model
  const isReady = () => service.isClientCommandReady(client)
  if (!client || !isReady()) return false
  try {
    await client.execCommandWithResponse(name, values)
    return true
  } catch (error) {
    const complaints = keptComplaints(session)
    const isWorthALine = isReady() && !isCommandTimeoutError(error) && !complaints.has(failure)
    if (isWorthALine) service.pushFailure(failure, error, 'warn')
    if (isWorthALine) complaints.add(failure)
    return false
  }
}

/** Somebody looks at a bot anew: they are told once more what the server refuses. */
export const complainAgain = (session: Session) => keptComplaints(session).clear()
