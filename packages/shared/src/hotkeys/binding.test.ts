import { expect, test } from 'vitest'
import { de } from '../i18n/catalogs/de.ts'
import { createTranslator } from '../i18n/translator.ts'
import { formatBinding, isMouseBinding, normalizeBinding } from './binding.ts'

const { t } = createTranslator({ locale: 'de', intlLocale: 'de-DE' }, [de])

test.each([
  { stored: ' Control + KeyA', binding: 'ctrl+a', shown: 'Strg+A' },
  { stored: 'Strg+Leertaste', binding: 'ctrl+space', shown: 'Strg+Leertaste' },
  { stored: 'OS+Digit1', binding: 'meta+1', shown: 'Meta+1' },
  { stored: 'ctrl+-', binding: 'ctrl+-', shown: 'Strg+−' },
  { stored: 'ControlRight', binding: 'ctrlright', shown: 'Strg Rechts' },
  { stored: 'numpad1', binding: 'numpad1', shown: 'Numpad1' },
  { stored: 'mouse3', binding: 'mouse3', shown: 'Maus 3 (Mitte)' },
  { stored: '', binding: '', shown: 'Nicht belegt' },
  // The plus key cannot be bound, and must not count as another key.
  { stored: '+', binding: '', shown: '' },
])('"$stored" means "$binding" and reads "$shown"', ({ stored, binding, shown }) => {
  expect([normalizeBinding(stored), formatBinding(stored, t)]).toEqual([binding, shown])
})

test('a mouse button makes a mouse binding as its last token only', () => {
  const bindings = ['mouse4', 'Ctrl + Mouse5 ', 'mouse4+a', 'mouse2', 'supermouse4']
  expect(bindings.filter(isMouseBinding)).toEqual(['mouse4', 'Ctrl + Mouse5 '])
})
