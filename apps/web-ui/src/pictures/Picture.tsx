import { type ComponentProps, useLayoutEffect, useMemo, useState } from 'react'
import { pictureAddress, type Shown } from './address.ts'
import type { PictureWish } from './picture-wish.ts'
import { knownPicture, viewPicture } from './shown-pictures.ts'

type PictureProps = Omit<ComponentProps<'img'>, 'src'> &
  Shown &
  Partial<Pick<PictureWish, 'isAsked' | 'isStill' | 'isHere'>> & {
    address: string
    /** Its longer side, as large as people see it at most. */
    longest: number
  }

/** A picture that somebody else made. A worker makes it as small as people see it, before any page draws it. */
export function Picture({
  address,
  longest,
  connectionId,
  isKept,
  hasWords,
  mayBeLarge,
  isAsked = false,
  isStill = false,
  isHere = false,
  alt = '',
  ...image
}: PictureProps) {
  const source = pictureAddress(address, { connectionId, isKept, hasWords, mayBeLarge })
  const pixels = Math.ceil(longest * devicePixelRatio)
  const wish = useMemo(
    () => ({ address: source, longest: pixels, isAsked, isStill, isHere }),
    [source, pixels, isAsked, isStill, isHere],
  )
  // Another one takes the place of the last when it is there.
  const [src, setSrc] = useState(() => knownPicture(wish))
  useLayoutEffect(() => (wish.address ? viewPicture(wish, setSrc) : undefined), [wish])
  // What stands for a missing picture would flash up until it has come.
  return <img {...image} src={src} alt={src ? alt : ''} />
}
