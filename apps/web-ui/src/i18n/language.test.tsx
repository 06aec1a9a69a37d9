// @vitest-environment jsdom
import { soon } from '@brondal/shared/testing/soon.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { useT } from './I18nProvider.tsx'
import {
  bootstrapAppLanguage,
  getStoredAppLocale,
  getTranslator,
  setStoredAppLocale,
  showLanguage,
} from './language.ts'

const LANGUAGE_KEY = 'brondal.settings.application.language'

// The translator lives in the module and outlasts a test, so German has to be loaded and shown
// again before the next one starts.
beforeEach(async () => {
  localStorage.clear()
  await showLanguage('de')
})

function Cancel() {
  return useT()('common.cancel')
}

/** The texts of a language arrive a moment after the change. */
async function changeTo(locale: string, change: () => void) {
  // The wait sits inside act together with the change, so React has drawn the new texts by the
  // time the caller reads the page.
  await act(async () => {
    change()
    await soon(() => expect(getTranslator().locale).toBe(locale))
  })
}

/**
 * Browsers send a storage event to the other windows and not to the one that wrote. A test that
 * plays the other window therefore stores the value itself and builds the event. The value goes
 * first, because the follower in language.ts reads the setting again.
 */
function germanElsewhere() {
  localStorage.setItem(LANGUAGE_KEY, 'de')
  return new StorageEvent('storage', { key: LANGUAGE_KEY })
}

test("a window follows the user's choice, the other windows and the main process", async () => {
  const { invoke, emit } = connectBridge()
  const page = await draw(<Cancel />)
  expect(page.textContent).toBe('Abbrechen')

  await changeTo('en', () => setStoredAppLocale('en'))
  expect(page.textContent).toBe('Cancel')
  expect(invoke).toHaveBeenCalledExactlyOnceWith('app.setLanguage', { language: 'en' })

  await fire(window, germanElsewhere())
  expect(page.textContent).toBe('Abbrechen')
  await changeTo('en', () => emit('app.languageChanged', { language: 'en' }))
  expect(page.textContent).toBe('Cancel')
  expect(document.documentElement.lang).toBe('en')
  // What came from elsewhere is not sent back.
  expect(invoke).toHaveBeenCalledOnce()
})

test('of two quick changes the last one stays, whichever texts arrive first', async () => {
  const page = await draw(<Cancel />)
  // Not awaited yet: 'en' is wanted while its texts load, then the event makes 'de' the wanted
  // one. When the English texts are there, they no longer match and are dropped.
  const english = showLanguage('en')
  await fire(window, germanElsewhere())
  await english
  expect(page.textContent).toBe('Abbrechen')
})

test.each([
  { stored: '', system: 'pt', locale: 'pt' },
  { stored: '🇬🇧 English', system: 'de', locale: 'en' },
] as const)('the first language with "$stored" stored on a system with $system is $locale', async (first) => {
  localStorage.setItem(LANGUAGE_KEY, first.stored)
  const { invoke } = connectBridge()
  window.brondal!.language = first.system
  // The first picture is drawn before anything else is done.
  expect(getStoredAppLocale()).toBe(first.locale)
  // The start also rewrites what was stored: '🇬🇧 English' is read as 'en', and 'en' is what the
  // storage holds afterwards, even on a German system.
  expect(await bootstrapAppLanguage()).toBe(first.locale)
  expect(localStorage.getItem(LANGUAGE_KEY)).toBe(first.locale)
  expect(invoke).toHaveBeenCalledExactlyOnceWith('app.setLanguage', { language: first.locale })
})
