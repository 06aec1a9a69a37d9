import type { Page } from 'puppeteer-core'

/** For a page: when it first showed something, in ms since 1970. Chromium itself notes it. */
export const FIRST_DRAWN = `new Promise((resolve) => {
  new PerformanceObserver((list) => {
    const [paint] = list.getEntriesByName('first-contentful-paint')
    if (paint) resolve(performance.timeOrigin + paint.startTime)
  }).observe({ type: 'paint', buffered: true })
})`

export const firstDrawn = async (page: Page) => (await page.evaluate(FIRST_DRAWN)) as number
