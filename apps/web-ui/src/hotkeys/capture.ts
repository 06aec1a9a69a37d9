import { type HotkeyBinding, isOnlyModifiers } from '@brondal/shared/hotkeys/binding.ts'
import { captureBinding, captureMouseBinding } from '@brondal/shared/hotkeys/capture.ts'
import { useEffect, useRef, useState } from 'react'
import { endCapture, startCapture } from '../keyboard/typing.ts'

/**
 * For a button that records a hotkey: `start` waits for the next key, combination or mouse button. Escape and Tab end it
 * without one, as does the end of the view. Meanwhile no other hotkey acts.
 */
export function useHotkeyCapture(onCaptured: (binding: HotkeyBinding) => void) {
  const [isCapturing, setCapturing] = useState(false)
  const running = useRef<AbortController>(null)
  useEffect(() => () => running.current?.abort(), [])

  return {
    isCapturing,
    stop: () => running.current?.abort(),
    async start() {
      running.current?.abort()
      const capture = new AbortController()
      running.current = capture
      setCapturing(true)
      const binding = await captureHotkey(capture.signal)
      if (running.current !== capture) return
      setCapturing(false)
      if (binding) onCaptured(binding)
    },
  }
}

/** Answers an empty text for a key that cannot be bound, and null when people want none. */
export function captureHotkey(stop: AbortSignal): Promise<HotkeyBinding | null> {
  const captured = Promise.withResolvers<HotkeyBinding | null>()
  const ended = new AbortController()
  const signal = AbortSignal.any([stop, ended.signal])
  const options = { capture: true, signal }
  /** Another key may still join them. */
  let modifiers = ''

  function end(binding: HotkeyBinding | null) {
    captured.resolve(binding)
    ended.abort()
  }
  function keep(event: Event) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  function press(event: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey } = event
    // People go on to something else, as with a click.
    if (key === 'Tab' && !ctrlKey && !altKey && !metaKey) return end(null)
    keep(event)
    if (event.repeat) return
    const binding = captureBinding(event)
    if (binding === 'escape') end(null)
    else if (isOnlyModifiers(binding)) modifiers = binding
    else end(binding)
  }
  function release(event: KeyboardEvent) {
    keep(event)
    if (modifiers) end(modifiers)
  }
  function pressButton(event: MouseEvent) {
    const binding = captureMouseBinding(event)
    if (!binding) return end(null)
    keep(event)
    end(binding)
  }

  startCapture()
  signal.addEventListener('abort', () => {
    endCapture()
    captured.resolve(null)
  })
  window.addEventListener('keydown', press, options)
  window.addEventListener('keyup', release, options)
  window.addEventListener('mousedown', pressButton, options)
  return captured.promise
}
