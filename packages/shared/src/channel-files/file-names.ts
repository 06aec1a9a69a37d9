/**
 * Signs that nobody sees: with some, "songexe.mp3" ends in ".exe". Persian words and many emoji need theirs, which mean
 * nothing behind a Latin letter.
 */
const UNSEEN =
  /[[\p{Default_Ignorable_Code_Point}\p{Cc}]--[\u200C\u200D\uFE0F\u{E0020}-\u{E007F}]]|(?<=^|[A-Za-z._ \-])\p{Default_Ignorable_Code_Point}+/gv

/** They push the rest of a name out of view. */
const GAP = /[\s\u2800]{4,}/g

/** A file's name as it looks. */
export const visibleName = (name: string): string =>
  name.normalize('NFC').replace(UNSEEN, '').replace(GAP, ' ').trim()
