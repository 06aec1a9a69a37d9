import type { ProtocolLogger } from '../../protocol/client-options.ts'

const TELLING =
  /handshake|clientinit|crypto initialized|connected to server|connecting to server|RizAreze|Brondal|forum challenge|identity|^\[ft\]/i
const LOSS_REPORT = /decrypt failed|\[wrapdiag\]/
const PACKET_CHATTER = /packet|resend|duplicate|ack|generation|outdated|ignore/i

/** What of the protocol client's own log is worth a line in ours. */
export const protocolLog: ProtocolLogger = {
  info(message, ...values) {
    if (TELLING.test(message)) console.info(`[protocol] ${message}`, ...values)
  },
  warn(message) {
    if (LOSS_REPORT.test(message)) console.warn(`[protocol] ${new Date().toISOString()} ${message}`)
    else if (!PACKET_CHATTER.test(message)) console.warn(`[protocol] ${message}`)
  },
  error(message, ...values) {
    console.error(`[protocol] ${message}`, ...values)
  },
}
