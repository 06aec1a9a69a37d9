import { expect, test } from 'vitest'
import { fromStandIn, toStandIn } from './addresses.ts'

test.each([
  [
    'brd-app://desktop/index.html#chat?a=b/c',
    'http://desktop.brd-app.brondal.localhost/index.html#chat?a=b/c',
  ],
  ['brd-app://desktop#chat', 'http://desktop.brd-app.brondal.localhost#chat'],
  ['https://example.org/a.b', 'https://example.org/a.b'],
  ['about:blank', 'about:blank'],
])('%s is opened as %s', (address, standIn) => {
  expect(toStandIn(address)).toBe(standIn)
  expect(fromStandIn(standIn)).toBe(address)
})

test('a foreign address does not pass for one of ours', () => {
  const foreign = 'http://desktop.brd-app.brondal.localhost.example.org/'
  expect(fromStandIn(foreign)).toBe(foreign)
})
