// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { followAppearance } from './appearance.ts'

/** As another window does it. */
function choose(setting: string, value: string) {
  const key = `brondal.settings.${setting}`
  localStorage.setItem(key, value)
  window.dispatchEvent(new StorageEvent('storage', { key }))
}

const root = document.documentElement
const look = (name: string) => (name === 'theme' ? root.dataset.theme : root.style.getPropertyValue(name))

test('a window looks as people have chosen in another one, and odd values change nothing', async () => {
  await followAppearance()
  const names = ['theme', '--font-ui-size', '--chat-font-size', '--chat-line-height']
  expect(names.map(look)).toEqual(['dark', '14px', '13px', '18px'])
  // A picture of a lit lamp becomes as blue with these as our lamps are.
  const filters = ['soft', 'hue-on', 'sat-on', 'bright-on'].map((part) => look(`--talk-glow-${part}`))
  expect(filters).toEqual(['rgba(76, 190, 255, 0.85)', '3deg', '1.33', '1.26'])
  const choices = [
    { setting: 'appearance.theme', value: 'light', name: 'theme', shown: 'light' },
    { setting: 'application.fontSize', value: '16', name: '--font-ui-size', shown: '16px' },
    { setting: 'application.fontSize', value: '13', name: '--font-ui-size', shown: '14px' },
    { setting: 'chat.fontSize', value: '70', name: '--chat-font-size', shown: '9px' },
    { setting: 'chat.fontSize', value: '999', name: '--chat-line-height', shown: '27px' },
    { setting: 'appearance.talkGlowColor', value: '#ABCDEF', name: '--talk-glow', shown: '#ABCDEF' },
    { setting: 'appearance.talkGlowColor', value: 'url(x)', name: '--talk-glow', shown: '#4cbeff' },
  ]
  for (const { setting, value, name, shown } of choices) {
    choose(setting, value)
    expect(look(name), `${setting} ${value}`).toBe(shown)
  }
})
