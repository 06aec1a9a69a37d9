import { bareAddress } from '@brondal/shared/links/bare-address.ts'
import { Fragment } from 'react'
import { ExternalLink } from '../page/ExternalLink.tsx'

/** What the forum says, with the addresses in it as links: a wrong login names the page that opens an account. */
export function WithLinks({ text }: { text: string }) {
  return text.split(/(https?:\/\/\S+)/).map((piece, index) => {
    if (index % 2 === 0) return piece
    const address = bareAddress(piece)
    return (
      <Fragment key={piece}>
        <ExternalLink address={address}>{address}</ExternalLink>
        {piece.slice(address.length)}
      </Fragment>
    )
  })
}
