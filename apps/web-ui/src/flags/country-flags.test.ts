import { expect, test } from 'vitest'
import { flagOfEmoji, getCountryFlagUrl } from './country-flags.ts'

test('a country has a flag, however its code is written', () => {
  const flags = ['de', 'DE', 'GP', 'XK', 'D', 'DEU', '', undefined].map((code) => getCountryFlagUrl(code))
  const file = (name: string) => expect.stringContaining(`/${name}.svg`)
  expect(flags).toEqual([file('germany'), file('germany'), file('france'), ...Array(5).fill(undefined)])
})

test('a flag that does not come with the application is loaded from elsewhere', () => {
  expect(flagOfEmoji('🇩🇪')).toEqual({ code: 'DE', url: getCountryFlagUrl('DE') })
  expect(flagOfEmoji('🇽🇰')).toEqual({
    code: 'XK',
    url: expect.stringMatching(/^https:.*\/1f1fd-1f1f0\.png$/),
  })
})
