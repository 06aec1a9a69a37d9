import koffi from 'koffi'

const library = koffi.load('user32.dll')

/** What we use of the library for keyboards and windows, by its own names. */
export const user32 = {
  SetWindowsHookExW: library.func(
    'void *__stdcall SetWindowsHookExW(int type, void *procedure, void *module, uint32_t thread)',
  ),
  CallNextHookEx: library.func(
    'intptr_t __stdcall CallNextHookEx(void *hook, int code, uintptr_t message, void *record)',
  ),
  SetTimer: library.func(
    'uintptr_t __stdcall SetTimer(void *window, uintptr_t id, uint32_t everyMs, void *procedure)',
  ),
  GetMessageW: library.func(
    'int __stdcall GetMessageW(_Out_ uint8_t *message, void *window, uint32_t first, uint32_t last)',
  ),
  GetAsyncKeyState: library.func('int16_t __stdcall GetAsyncKeyState(int code)'),
  VkKeyScanW: library.func('int16_t __stdcall VkKeyScanW(uint16_t character)'),
  MapVirtualKeyW: library.func('uint32_t __stdcall MapVirtualKeyW(uint32_t code, uint32_t mapping)'),
}

const HookProcedure = koffi.proto(
  'intptr_t __stdcall HookProcedure(int code, uintptr_t message, void *record)',
)

/** For hooks. Only the thread that has registered it may be called. */
export function registerHookProcedure(hook: (code: number, message: number, record: unknown) => number) {
  return koffi.register(hook, koffi.pointer(HookProcedure))
}

export const isDown = (code: number): boolean => user32.GetAsyncKeyState(code) < 0

export const readNumber = (at: unknown): number => koffi.decode(at, 'uint32_t')

const LEFT_OF_1 = 0x29
const MAPVK_VSC_TO_VK = 1

/** The key that types a character, in the layout of the keyboard. */
export function codeOfCharacter(character: string): number | null {
  const code = user32.VkKeyScanW(character.charCodeAt(0)) & 0xff
  if (code !== 0xff) return code
  // Where no key types it, its place still counts.
  return character === '`' ? user32.MapVirtualKeyW(LEFT_OF_1, MAPVK_VSC_TO_VK) : null
}
