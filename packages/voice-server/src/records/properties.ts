/** Protocol keys to texts, as clients get to read them. */
export type Properties = Record<string, string>
