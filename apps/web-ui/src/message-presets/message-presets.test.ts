// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import {
  addMessagePreset,
  loadMessagePresets,
  removeMessagePreset,
  saveMessagePresets,
  updateMessagePreset,
} from './message-presets.ts'

const KEY = 'brondal.client.messagePresets'
const messages = (category: 'away' | 'kick') => loadMessagePresets(category).map(({ message }) => message)

beforeEach(() => localStorage.clear())

test('lists are read as far as they make sense', () => {
  const many = Array.from({ length: 60 }, (_, index) => ({ id: index, message: `Grund ${index}` }))
  const odd = [null, 'x', { message: ' ' }, { id: 'a', message: ` ${'z'.repeat(300)} ` }]
  localStorage.setItem(KEY, JSON.stringify({ away: odd, kick: many }))
  expect(messages('kick')).toHaveLength(50)
  expect(messages('away')).toEqual(['z'.repeat(255)])
})

test('presets of the earlier version stay until others take their place', () => {
  localStorage.setItem('brondal.client.awayPresets', '[{"id":"ap-1","message":"Essen"}]')
  expect([messages('away'), messages('kick')]).toEqual([['Essen'], []])
  addMessagePreset('kick', 'Spam')
  expect([messages('away'), messages('kick')]).toEqual([['Essen'], ['Spam']])
})

test('no list holds a message twice, or more than people would look through', () => {
  const [meal] = addMessagePreset('away', ' Essen ')
  addMessagePreset('away', 'ESSEN')
  addMessagePreset('away', '  ')
  const [, phone] = addMessagePreset('away', 'Telefon')
  updateMessagePreset('away', phone!.id, 'essen')
  expect(messages('away')).toEqual(['Essen', 'Telefon'])
  updateMessagePreset('away', meal!.id, 'essen')
  removeMessagePreset('away', phone!.id)
  expect(messages('away')).toEqual(['essen'])

  const full = Array.from({ length: 50 }, (_, index) => ({ id: `${index}`, message: `${index}` }))
  saveMessagePresets('away', full)
  expect(addMessagePreset('away', 'Einer mehr')).toEqual(full)
})
