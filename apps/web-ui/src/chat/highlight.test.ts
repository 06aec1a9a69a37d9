// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { chatMessageMatchesHighlight, readHighlightWords } from './highlight.ts'

test.each([
  { text: 'Hey ADA!', isMeant: true },
  { text: 'Ada2 and _ada', isMeant: false },
  { text: 'we need c++ here', isMeant: true },
  { text: 'ccc', isMeant: false },
  { text: 'Übung macht den Meister', isMeant: true },
  { text: 'سلام رضا!', isMeant: true },
])('"$text" concerns us: $isMeant', ({ text, isMeant }) => {
  localStorage.setItem('brondal.settings.chat.highlightWords', 'c++,\n übung ، رضا ,')
  expect(chatMessageMatchesHighlight(text, readHighlightWords(), 'Ada')).toBe(isMeant)
})
