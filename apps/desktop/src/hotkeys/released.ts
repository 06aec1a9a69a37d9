const LOOKS_EVERY_MS = 50

/** Settles when none of the keys is down any more that are now, whoever hears of their release. */
export async function released(keysDown: () => Promise<number[]>): Promise<void> {
  const held = await keysDown()
  // Worn keys bounce: one look is not enough.
  for (let looks = 0; looks < 2; looks += 1) {
    await new Promise((resolve) => void setTimeout(resolve, LOOKS_EVERY_MS).unref())
    const down = await keysDown()
    if (held.some((key) => down.includes(key))) looks = -1
  }
}
