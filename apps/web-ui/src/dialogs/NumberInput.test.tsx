// @vitest-environment jsdom
import { useState } from 'react'
import { expect, test } from 'vitest'
import { draw, fire, type } from '../testing/draw.tsx'
import { NumberInput, numberFromText } from './NumberInput.tsx'

test('a number field reports numbers within its bounds, and lets people finish typing', async () => {
  const reported: number[] = []
  function Minutes() {
    const [minutes, setMinutes] = useState(30)
    return (
      <NumberInput
        value={minutes}
        min={5}
        max={120}
        onChange={(value) => {
          reported.push(value)
          setMinutes(value)
        }}
      />
    )
  }
  const field = (await draw(<Minutes />)).querySelector('input')!
  for (const text of ['', '1', '12', '250']) {
    await type(field, text)
    expect(field.value).toBe(text)
  }
  expect(reported).toEqual([5, 5, 12, 120])
  await fire(field, new FocusEvent('focusout', { bubbles: true }))
  expect(field.value).toBe('120')

  await type(field, '12')
  // Browsers report "12e" like this.
  Object.defineProperty(field, 'validity', { value: { badInput: true } })
  await type(field, '')
  expect(reported.slice(-2)).toEqual([12, 120])
})

test.each([
  { text: '', decibels: -60 },
  { text: '0', decibels: -60 },
  { text: '-95', decibels: -80 },
  { text: '-5', decibels: -20 },
])('"$text" is $decibels where 0 stands for the usual number', ({ text, decibels }) => {
  expect(numberFromText(text, { min: -80, max: -20, usual: -60 })).toBe(decibels)
})
