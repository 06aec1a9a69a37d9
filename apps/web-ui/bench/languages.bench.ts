/*
 * Measures three figures for English, Russian and Persian: the time to the first paint after a
 * reload, the memory in use, and the time that a change of language takes in a page with a full
 * tree. One page serves for all of it, and the order counts: the first two are taken while the
 * tree is empty, and the large tree is sent before the third. English is the yardstick for start
 * and memory, so it has no aim there.
 */
import { describeTreeChange, type TreeChange } from '@brondal/shared/channel-tree/tree-event.ts'
import type { Page } from 'puppeteer-core'
import { openBuiltPage } from '../src/testing/built-page.ts'
import { largeServer } from './tree.bench.ts'

const ROUNDS = 12
const LANGUAGES = ['en', 'ru', 'fa'] as const
const NAMES = { en: 'English', ru: 'Russian', fa: 'Persian' }
const MEGABYTE = 2 ** 20

/** What it costs to read a language that brings its own texts, and one that turns the pages around. */
export default async function measure() {
  const connections = [{ id: 'large', label: 'Large', address: 'large.example', state: 'connected' }]
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'large', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': { uniqueId: 'large=', name: 'Large', address: 'large.example' },
    'connection.selectNode': 'server-root',
    'chat.getMessages': [],
  })
  try {
    const start = await inEachLanguage((language) => startIn(page, language))
    const memory = await inEachLanguage(async (language) => {
      await startIn(page, language)
      return usedMegabytes(page)
    })
    const tree = describeTreeChange(new Map(), 'large', largeServer())
    await page.evaluate((tree: TreeChange) => window.mainProcess.emit('connection.treeChanged', tree), tree)
    await page.waitForSelector('[data-row="9"]')
    // Each change must lead to another language, or the wait for a new `lang` might not end. The
    // memory rounds leave the page in Persian, and the order en, ru, fa never names the same one
    // twice running, even from one round to the next.
    const change = await inEachLanguage((language) => page.evaluate(changeLanguage, language))
    return LANGUAGES.flatMap((language) => {
      // An English start of 200 ms makes the aim of the others "230 or less".
      const aim = (aim: string) => (language === 'en' ? {} : { aim })
      return [
        {
          name: `the start until the main page is drawn, in ${NAMES[language]}`,
          value: start[language],
          unit: 'ms',
          ...aim(`${(start.en + 30).toFixed(0)} or less`),
        },
        {
          name: 'the change to it with 10,000 people in the tree',
          value: change[language],
          unit: 'ms',
          aim: 'under 300',
        },
        {
          name: 'the memory of a page',
          value: memory[language],
          unit: 'MB',
          ...aim(`${(memory.en + 1).toFixed(1)} or less`),
        },
      ]
    })
  } finally {
    await close()
  }
}

type Language = (typeof LANGUAGES)[number]

/** By turns, because the machine does other things too: the best rounds show what the language itself takes. */
async function inEachLanguage(measure: (language: Language) => Promise<number>) {
  const figures: Record<Language, number[]> = { en: [], ru: [], fa: [] }
  for (let round = 0; round < ROUNDS; round++) {
    // One after another, since they share the page.
    for (const language of LANGUAGES) figures[language].push(await measure(language))
  }
  return { en: Math.min(...figures.en), ru: Math.min(...figures.ru), fa: Math.min(...figures.fa) }
}

async function startIn(page: Page, language: Language): Promise<number> {
  await page.evaluate((language) => {
    localStorage.setItem('brondal.settings.application.language', language)
  }, language)
  await page.reload()
  await page.waitForSelector(`[lang="${language}"] [role="tree"]`)
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // `buffered` also hands over a paint that came before this observer, which is likely after
        // the wait for the tree. The time counts from the start of the navigation.
        new PerformanceObserver((list) => {
          const [paint] = list.getEntriesByName('first-contentful-paint')
          if (paint) resolve(paint.startTime)
        }).observe({ type: 'paint', buffered: true })
      }),
  )
}

async function usedMegabytes(page: Page): Promise<number> {
  const debug = await page.createCDPSession()
  // Without it the figure would include garbage that happens to be uncollected.
  await debug.send('HeapProfiler.collectGarbage')
  const { usedSize } = await debug.send('Runtime.getHeapUsage')
  await debug.detach()
  return usedSize / MEGABYTE
}

/** Runs in the page, until the new texts are drawn. */
async function changeLanguage(language: string): Promise<number> {
  const start = performance.now()
  // Watches before the event is sent, so that a change made at once is not missed.
  const shown = new Promise((resolve) => {
    new MutationObserver(resolve).observe(document.documentElement, { attributeFilter: ['lang'] })
  })
  window.mainProcess.emit('app.languageChanged', { language })
  await shown
  await new Promise(requestAnimationFrame)
  // The next task after a frame's callbacks comes when the frame is drawn.
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - start
}
