import { isIP } from 'node:net'
import { isInner } from '@brondal/shared/connect/inner-networks.ts'
import { protocol } from '@brondal/shell/protocol.ts'
import type { Session } from '../session/session.ts'
import type { ServerSubject } from '../session/subject.ts'
import { answerPictureRequest } from './answer.ts'

/** The pictures that strangers name: banners, covers, what people show in their texts. */
export const pictures = {
  started({ connection }) {
    protocol.handle('brd-picture', (request) =>
      answerPictureRequest(request, (id) => id !== '' && isAtHome(connection.trySession(id))),
    )
  },
} satisfies ServerSubject

function isAtHome(session: Session | null): boolean {
  const address = session?.model.client?.getResolvedHost() ?? ''
  return isIP(address) !== 0 && isInner(address)
}
