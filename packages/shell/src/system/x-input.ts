import x11, { type XInputExtension } from 'x11'
import type { KeyInput, MouseInput } from '../page-messages.ts'
import { isModifier, numbersOf, readKeys, type XKeys } from './x-keyboard.ts'
import { connect } from './x-server.ts'

type Input = KeyInput | MouseInput

type XInputListener = {
  /** Nobody hears of a press that is not wanted, nor of its release, and nothing is kept of it. */
  isWanted(press: Input): boolean
  hear(input: Input): void
  /** Nobody will hear any more when the keys are released that are held now. */
  letGo(): void
}

const RAW_EVENTS = ['RawKeyPress', 'RawKeyRelease', 'RawButtonPress', 'RawButtonRelease'] as const
/** The mouse buttons of the X server, and their numbers in a page. Those between are the wheel. */
const BUTTONS = new Map([
  [2, 1],
  [8, 3],
  [9, 4],
])

/** Somebody only takes the keyboard for a moment, such as a menu. */
const GRAB_MODES = [1, 2]

/** The keys and mouse buttons that people press, whatever program they are in. Rejects where there is no X server. */
export async function openXInput({ isWanted, hear, letGo }: XInputListener) {
  const { client, root, ask } = await connect()
  const input = await ask<XInputExtension>((callback) => client.require('xinput', callback))
  if (!input) throw new Error('The X server does not tell of keys.')
  let keys: XKeys = new Map()
  const modifiers = new Map<number, string>()
  /** The wanted ones by their number: what a key types may be something else when it is released. */
  const held = new Map<number, Input>()
  let lastPressed = 0

  client.on('event', (event) => {
    if (event.name === 'MappingNotify') readKeyboard()
    else if (event.name === 'FocusIn' && !GRAB_MODES.includes(event.mode)) {
      forget()
      letGo()
    } else if (event.name === 'XIRawKeyPress') pressKey(event.detail)
    else if (event.name === 'XIRawKeyRelease') releaseKey(event.detail)
    else if (event.name === 'XIRawButtonPress') noteButton(event.detail, true)
    else if (event.name === 'XIRawButtonRelease') noteButton(event.detail, false)
  })
  // Programs of Wayland take the keyboard away from all of X, and the release of a key with it.
  if (process.env.WAYLAND_DISPLAY)
    client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.FocusChange })
  readKeyboard()

  return {
    /** As long as nobody listens, the X server tells us of no key. */
    listen(on: boolean): void {
      input.XISelectEvents(root, { deviceId: input.AllMasterDevices, mask: on ? RAW_EVENTS : [] })
      if (!on) forget()
    },
    /** Whether a key is down, by its `code` in a page. Nobody has to listen for that. */
    async isDown(code: string): Promise<boolean> {
      const bits = await ask<Buffer>((callback) => client.QueryKeymap(callback))
      return numbersOf(code).some((number) => (bits?.[number >> 3] ?? 0) & (1 << (number & 7)))
    },
  }

  function readKeyboard(): void {
    const [first, last] = [8, 255]
    client.GetKeyboardMapping(first, last - first + 1, (_error, symbols) => {
      keys = readKeys(first, symbols)
    })
  }

  function forget(): void {
    modifiers.clear()
    held.clear()
  }

  function pressKey(number: number): void {
    lastPressed = number
    const known = keys.get(number) ?? []
    const modifier = known.find(({ key }) => isModifier(key))
    if (modifier) modifiers.set(number, modifier.key)
    const more = { isAutoRepeat: false, ...heldModifiers() }
    press(number, ...known.map((one) => ({ type: 'keyDown', ...one, ...more }) as const))
  }

  function releaseKey(number: number): void {
    modifiers.delete(number)
    release(number)
  }

  function noteButton(number: number, isDown: boolean): void {
    const button = BUTTONS.get(number)
    // Keys have no negative numbers.
    if (isDown) lastPressed = -number
    if (button === undefined) return
    if (isDown) press(-number, { type: 'mouseDown', button, ...heldModifiers() })
    else release(-number)
  }

  function press(number: number, ...inputs: Input[]): void {
    const input = inputs.find(isWanted)
    if (!input) return
    held.set(number, input)
    hear(input)
  }

  function release(number: number): void {
    const input = held.get(number)
    if (!input) return
    held.delete(number)
    hear(
      'button' in input
        ? { ...input, type: 'mouseUp' }
        : { ...input, type: 'keyUp', isAlone: number === lastPressed },
    )
  }

  function heldModifiers() {
    const names = [...modifiers.values()]
    return {
      control: names.includes('Control'),
      shift: names.includes('Shift'),
      alt: names.includes('Alt'),
      meta: names.includes('Meta'),
    }
  }
}
