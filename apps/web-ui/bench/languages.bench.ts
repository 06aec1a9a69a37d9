import {
  describeTreeChange,
  type HeldTrees,
  type TreeChange,
} from '@brondal/shared/channel-tree/tree-event.ts'
import type { LocaleCode } from '@brondal/shared/i18n/languages.ts'
import type { Page } from 'puppeteer-core'
import { openBuiltPage } from '../src/testing/built-page.ts'
import { largeServer } from './tree.bench.ts'

const ROUNDS = 9
const NAMES = { en: 'English', ru: 'Russian', fa: 'Persian' }
const LANGUAGES = Object.keys(NAMES) as (keyof typeof NAMES)[]

type Figures = { start: number; change: number; megabytes: number }

/** What a language costs that brings its own texts, and one that turns the page around. */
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
    const told: HeldTrees = new Map()
    const tree = describeTreeChange(told, 'large', largeServer())
    const rounds: Record<keyof typeof NAMES, Figures[]> = { en: [], ru: [], fa: [] }
    // By turns, so that whatever else the machine does hits them all. The first round only warms up.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const language of LANGUAGES) {
        const figures = await measureLanguage(page, language, tree)
        if (round > 0) rounds[language].push(figures)
      }
    }
    const median = (language: keyof typeof NAMES, figure: keyof Figures) =>
      rounds[language].map((figures) => figures[figure]).sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!
    return LANGUAGES.flatMap((language) => {
      const name = NAMES[language]
      const aims = language !== 'en' && {
        start: `${(median('en', 'start') + 30).toFixed(0)} or less`,
        megabytes: `${(median('en', 'megabytes') + 1).toFixed(1)} or less`,
      }
      return [
        {
          name: `${name}: the start until the main page is drawn`,
          value: median(language, 'start'),
          unit: 'ms',
          ...(aims && { aim: aims.start }),
        },
        {
          name: 'the change to it with 10,000 people in the tree',
          value: median(language, 'change'),
          unit: 'ms',
          aim: 'under 300',
        },
        {
          name: 'the memory of a page',
          value: median(language, 'megabytes'),
          unit: 'MB',
          ...(aims && { aim: aims.megabytes }),
        },
      ]
    })
  } finally {
    await close()
  }
}

async function measureLanguage(page: Page, language: LocaleCode, tree: TreeChange): Promise<Figures> {
  await page.evaluate(
    (language) => localStorage.setItem('brondal.settings.application.language', language),
    language,
  )
  await page.reload()
  await page.waitForSelector('[role="tree"]')
  const start = await page.evaluate(firstDrawn)
  const debug = await page.createCDPSession()
  await debug.send('HeapProfiler.collectGarbage')
  const { usedSize } = await debug.send('Runtime.getHeapUsage')
  await debug.detach()

  await page.evaluate((tree) => window.mainProcess.emit('connection.treeChanged', tree), tree)
  await page.waitForSelector('[data-row="9"]')
  await page.evaluate(changeLanguage, language === 'en' ? 'de' : 'en')
  const change = await page.evaluate(changeLanguage, language)
  return { start, change, megabytes: usedSize / 2 ** 20 }
}

const firstDrawn = () =>
  new Promise<number>((resolve) => {
    new PerformanceObserver((list) => {
      const [paint] = list.getEntriesByName('first-contentful-paint')
      if (paint) resolve(paint.startTime)
    }).observe({ type: 'paint', buffered: true })
  })

/** Runs in the page, until the new texts are drawn. */
async function changeLanguage(language: string): Promise<number> {
  const start = performance.now()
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
