import { type ChatPiece, parseBbcode } from './parse-bbcode.ts'

/** What a line says, for places that draw no markup. */
export const plainText = (line: string): string =>
  parseBbcode(line, { bbcode: true, emoticons: true }).map(textOf).join('')

function textOf(piece: ChatPiece): string {
  if (piece.kind === 'text' || piece.kind === 'flag') return piece.text
  if (piece.kind === 'link' || piece.kind === 'client') return piece.label.map(textOf).join('')
  return piece.kind === 'image' ? piece.src : '\n'
}
