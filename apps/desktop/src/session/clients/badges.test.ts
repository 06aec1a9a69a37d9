/*
 * Checks how badges are written for other clients and how such text is read back. The table sends
 * each list through both directions, and the last test reads text that the writer would not
 * produce.
 */
import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import { expect, test } from 'vitest'
import { encodeClientBadgesProperty, parseClientBadgesProperty } from './badges.ts'

const badge = (id: number, name: string, type = 'png'): ForumBadge => ({
  id,
  name,
  imageUrl: `x/${id}.${type}`,
})
/**
 * Leaves out everything of the image address but its ending, so the expectations do not depend on
 * where the forum keeps its images.
 */
const asRead = (property: string) =>
  parseClientBadgesProperty(property).map(
    ({ id, name, imageUrl }) => `${id} ${name} ${imageUrl.split('.').at(-1)}`,
  )

// In the last row twelve full names come to 477 characters, over the limit of 400. Without names
// the same badges take 90, and reading names them by id.
test.each([
  { when: 'there are none', badges: [], property: '', read: [] },
  {
    when: 'names are long or hold marks',
    badges: [badge(12, ' Early:  Bird, '), badge(40, 'x'.repeat(40), 'jpeg'), badge(7, '', 'exe')],
    property: `brd=12:Early_Bird:png,40:${'x'.repeat(32)}:jpg,7:b:png`,
    read: ['12 Early Bird png', `40 ${'x'.repeat(32)} jpg`, '7 b png'],
  },
  {
    when: 'they need more room than there is',
    badges: Array.from({ length: 12 }, (_, at) => badge(at + 1, 'x'.repeat(32))),
    property: expect.stringMatching(/^brd=1::png,.*12::png$/),
    read: expect.objectContaining({ length: 12, 11: '12 Badge 12 png' }),
  },
])('badges on their way to others when $when', ({ badges, property, read }) => {
  const written = encodeClientBadgesProperty(badges)
  expect(written).toEqual(property)
  expect(asRead(written)).toEqual(read)
})

test('of what others write, only badges of the forum are shown', () => {
  // Ids 0, x and 1e999 are no positive safe integers, and the second badge 5 repeats the first.
  // The odd ending of the first one becomes png.
  expect(asRead('overwolf=1 brd=0:a:png,x:b:png, 5:c:../../evil ,5:d:png,1e999:e:png')).toEqual(['5 c png'])
  expect(asRead('12:Early_Bird:png')).toEqual([])
  expect(asRead(`brd=${Array.from({ length: 500 }, (_, at) => `${at + 1}::png`)}`)).toHaveLength(16)
})
