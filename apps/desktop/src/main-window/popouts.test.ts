import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { startApp } from '../testing/app-driver.ts'

test('the main page draws its videos in a window of their own, which lives as long as the page', async () => {
  const app = await startApp({ page: '<body>Page' })
  const control = (action: string) =>
    app.page.evaluate(`brondal.invoke('app.controlVideoWindow', { action: '${action}' })`)
  const closed = { ok: false, maximized: false, fullscreen: false }
  try {
    await app.page.evaluate("void open('', 'another')")
    expect(await control('maximize')).toEqual(closed)

    await app.page.evaluate(`
      changes = []
      brondal.on('app.videoWindowChanged', (state) => changes.push(state))
      video = open('', 'brondal-channel-video')
      video.document.body.textContent = 'Drawn'`)
    await soon(async () => expect(await control('get')).toEqual({ ...closed, ok: true }))
    const large = { ok: true, maximized: true, fullscreen: false }
    expect(await control('toggle-maximize')).toEqual(large)
    await soon(async () => expect(await app.page.evaluate('changes')).toEqual([large]))
    expect(await app.page.evaluate('[video.closed, video.document.body.textContent]')).toEqual([
      false,
      'Drawn',
    ])

    await app.page.reload()
    await soon(async () => expect(await control('get')).toEqual(closed))
  } finally {
    await app.close()
  }
})
