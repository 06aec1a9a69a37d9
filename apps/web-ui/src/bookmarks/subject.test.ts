// @vitest-environment jsdom
import type { Bookmark, SaveBookmark } from '@brondal/shared/bookmarks/records.ts'
import { beforeEach, expect, test } from 'vitest'
import { connectToBoth } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

test('a server is bookmarked once, and people read that they have it already', async () => {
  const kept: Bookmark[] = []
  // The handler answers with the whole list, and `kept` stays empty, so a second save would again
  // give a list of one. The list alone can't show that nothing was saved twice; the text of the
  // second toast does.
  const { state } = await connectToBoth({
    'bookmarks.save': (bookmark: SaveBookmark) => [...kept, { ...bookmark, id: `${kept.length}` }],
  })
  await state().addCurrentServerBookmark()
  expect(state().uiToast).toBe('Zu Favoriten hinzugefügt: Two')
  await state().addCurrentServerBookmark()
  expect(state().uiToast).toBe('Steht schon in den Favoriten: Two')
  expect(state().bookmarks).toMatchObject([{ label: 'Two', address: 'two.example' }])
})
