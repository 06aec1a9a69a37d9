const collator = new Intl.Collator(undefined, { sensitivity: 'base' })

/** Orders names as people do: without regard to case and accents. */
export const compareNames = collator.compare
