/**
 * Signs that nobody sees: with some, "songexe.mp3" ends in ".exe". Persian words and many emoji need theirs, which mean
 * nothing behind a Latin letter.
 */
const UNSEEN =
  /(?<=^|[A-Za-z._\s\u2800\-])[\p{Default_Ignorable_Code_Point}\p{Cc}]+|[[\p{Default_Ignorable_Code_Point}\p{Cc}]--[\u200C\u200D\uFE0F\u{E0020}-\u{E007F}]]/gv

/** They push the rest of a name out of view. */
const GAP = /[\s\u2800]{4,}/g

/** A file's name as it looks. Accents may come together only when nothing is left between them. */
export const visibleName = (name: string): string =>
  name.normalize('NFC').replace(UNSEEN, '').replace(GAP, ' ').trim().normalize('NFC')
