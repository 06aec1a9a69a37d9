/** What the hearing end tells the other one, ten times a second while something comes. */
export type Report = {
  /** The highest number that has come. */
  highest: number
  /** How many have come, and how many times some were missing in between. */
  came: number
  holes: number
  /** The time of the newest one, as written in it, and how long ago it came. */
  echo: number
}

export const REPORT_BYTES = 16

/** Answers how many bytes it takes. */
export function writeReport(body: Buffer, { highest, came, holes, echo }: Report): number {
  body.writeUIntBE(highest, 0, 6)
  body.writeUInt32BE(came % 2 ** 32, 6)
  body.writeUInt32BE(holes % 2 ** 32, 10)
  body.writeUInt16BE(echo, 14)
  return REPORT_BYTES
}

export function readReport(body: Buffer): Report | undefined {
  if (body.length !== REPORT_BYTES) return undefined
  return {
    highest: body.readUIntBE(0, 6),
    came: body.readUInt32BE(6),
    holes: body.readUInt32BE(10),
    echo: body.readUInt16BE(14),
  }
}
