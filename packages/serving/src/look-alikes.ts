/**
 * What fonts draw alike, each group after the sign that it looks like. Letters with an accent or of another width have
 * been taken apart by then, and so has the old Greek C, which becomes a sigma.
 */
const DOUBLES = [
  'AАΑꓮᎪ BВΒꓐᏴᗷ CСΣꓚᏟ DꓓᎠ EЕΕꓰᎬ FϜꓝ GԌꓖᏀ HНΗꓧᎻ JЈͿꓙᎫ KКΚꓗᏦ LԼꓡᏞ MМΜꓟᎷ NΝꓠ O0ОΟՕꓳ PРΡꓑᏢᑭ QԚ RꓣᎡ SЅՏꓢᏚ TТΤꓔᎢ',
  'UՍꓴ VѴꓦᏙ WԜꓪᎳ XХΧꓫ YУҮΥꓬᎩ ZΖꓜᏃ 3ЗӠ',
  'aаɑα cсςᴄꮯ dԁ eе gɡց hһհ iі jјϳ l1I|ІΙӀӏꓲǀ nո oоοσօᴏဝ pрρ qԛզ sѕꜱꮪ uυսᴜ vѵνᴠꮩ wԝᴡꮃ xх yуүγ zᴢꮓ',
]

const ORIGINALS = new Map(
  DOUBLES.flatMap((line) => line.split(' ')).flatMap(([original, ...doubles]) =>
    doubles.map((double) => [double, original!] as const),
  ),
)
const ANY_DOUBLE = new RegExp(`[${[...ORIGINALS.keys()].join('')}]`, 'gu')

/** All but blanks, which part words. */
const INVISIBLE = /[[\p{Default_Ignorable_Code_Point}\p{Cc}\p{Cf}]--\s]/gv

/** An i shows one dot, however many it has. */
const SECOND_DOT = /(?<=[ij])\u0307/g

/**
 * What people see of a name, to be compared with that of another: those that look alike have it in common, whatever they
 * are written with. Empty when there is nothing to see.
 */
export function lookOf(name: string): string {
  return name
    .normalize('NFKD')
    .replace(INVISIBLE, '')
    .replace(ANY_DOUBLE, (double) => ORIGINALS.get(double)!)
    .replace(SECOND_DOT, '')
    .replace(/[\s\u2800]+/g, ' ')
    .trim()
}
