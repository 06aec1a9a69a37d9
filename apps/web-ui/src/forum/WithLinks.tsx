import { ExternalLink } from '../page/ExternalLink.tsx'

/** What the forum says, with the addresses in it as links: a wrong login names the page that opens an account. */
export function WithLinks({ text }: { text: string }) {
  return text.split(/(https?:\/\/\S+)/).map((piece, index) =>
    index % 2 ? (
      <ExternalLink key={piece} address={piece}>
        {piece}
      </ExternalLink>
    ) : (
      piece
    ),
  )
}
