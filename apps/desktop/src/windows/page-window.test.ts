import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { startApp } from '../testing/app-driver.ts'

test('when a page crashes, every window is soon there again', async () => {
  const app = await startApp({ page: '<body>Page' })
  await app.page.evaluate('brondal.invoke("app.openConnectWindow")')
  const pages = [app.page, await app.pageOf('connect')]
  for (const page of pages) await page.evaluate('isOld = true')
  const crash = async () => {
    const devTools = await app.page.createCDPSession()
    devTools.send('Page.crash').catch(() => {})
  }
  await crash()
  for (const page of pages)
    await soon(async () =>
      expect(await page.evaluate('[document.body?.textContent, "isOld" in window]')).toEqual(['Page', false]),
    )
  // At the second time in a row, people decide.
  await crash()
  for (const page of pages) await page.locator('button').click()
  for (const page of pages)
    await soon(async () => expect(await page.evaluate('document.body?.textContent')).toBe('Page'))
  await app.close()
})
