// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import '../../store/client-store.ts'
import { readSetting } from '../../settings/settings.ts'
import { saveBackgroundPrefs } from './choice.ts'

const [OLD, NEW] = ['data:image/jpeg;base64,b2xk', 'data:image/jpeg;base64,bmV3']
const chosen = () => [
  readSetting('brondal.settings.camera.backgroundMode'),
  readSetting('brondal.settings.camera.backgroundImage'),
]

beforeEach(() => localStorage.clear())

test('an image for which there is no room leaves all as it was', () => {
  expect(saveBackgroundPrefs({ mode: 'blur', image: OLD })).toBe(true)
  const { setItem } = Storage.prototype
  const storing = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
    this: Storage,
    key,
    text,
  ) {
    // The old image can still be written, as saveBackgroundPrefs does after the refusal.
    if (text === NEW) throw new DOMException('Full', 'QuotaExceededError')
    setItem.call(this, key, text)
  })
  expect(saveBackgroundPrefs({ mode: 'image', image: NEW })).toBe(false)
  storing.mockRestore()
  expect(chosen()).toEqual(['blur', OLD])
  expect(saveBackgroundPrefs({ mode: 'off', image: '' })).toBe(true)
  expect(chosen()).toEqual(['off', ''])
})

test('whoever once switched the blur on still has it', () => {
  // Written past writeSetting, because 'true' is no mode of today. The reading turns it into
  // 'blur'.
  localStorage.setItem('brondal.settings.camera.backgroundMode', 'true')
  expect(chosen()).toEqual(['blur', ''])
})
