import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

let window: Awaited<ReturnType<typeof openBuiltPage>>
beforeAll(async () => {
  const poke = { id: '1', invokerId: 5, invokerName: 'Bob', message: '', serverName: 'One', timestamp: 1 }
  window = await openBuiltPage('poke-received', {
    'connection.listTabs': { activeConnectionId: null, connections: [] },
    'app.getReceivedPokes': [poke],
  })
  await window.page.waitForSelector('main')
})
afterAll(() => window.close())

test.each([
  { image: 'a large photo', width: 8000, shownWidth: 300, isShown: true },
  { image: 'a sharp icon', width: 1000, shownWidth: 16, isShown: true },
  { image: 'an icon as large as a photo', width: 8000, shownWidth: 16, isShown: false },
])('$image is shown: $isShown', async ({ isShown, width, shownWidth }) => {
  const address = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${width * 0.75}"/>`
  const shown = await window.page.evaluate(
    async (address, shownWidth) => {
      const image = document.body.appendChild(new Image(shownWidth))
      image.src = address
      await new Promise((resolve) => image.addEventListener('load', resolve))
      return image.src === address
    },
    address,
    shownWidth,
  )
  expect(shown).toBe(isShown)
})
