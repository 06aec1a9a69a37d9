import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { holdLetters } from './early-letters.ts'

const loads: (() => Promise<void>)[] = []

/** One after another, while people have not asked for anything yet. */
export async function loadEarly(): Promise<void> {
  for (const load of loads) await load().catch(console.error)
}

/**
 * A view that people type into as soon as they have asked for it. It is loaded soon after the start, and letters wait for
 * it where it opens before. With `lazy`, React would show it only 300 ms later.
 */
export function loadedEarly<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  let View: ComponentType<Props> | undefined
  const loadOnce = async () => {
    View ??= await load()
  }
  loads.push(loadOnce)

  return function LoadedEarly(props: Props) {
    const [, setLoaded] = useState(false)
    return View ? <View {...props} /> : <Loading load={loadOnce} onLoad={() => setLoaded(true)} />
  }
}

function Loading({ load, onLoad }: { load(): Promise<void>; onLoad(): void }) {
  const [failure, setFailure] = useState<Error>()
  useLayoutEffect(() => holdLetters(document.activeElement), [])
  useEffect(() => void load().then(onLoad, setFailure), [])
  if (failure) throw failure
  return null
}
