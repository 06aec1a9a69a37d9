import type { ActiveThemePayload } from '@brondal/shared/theme/records.ts'
import { expect, onTestFinished, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const STRANGER = 'http://stranger.example'
/** The whole themes of strangers, of which "ADDRESS" is to hear nothing. */
const LOADS = [
  '@import "ADDRESS";',
  '@import url(ADDRESS);',
  '@font-face { font-family: Spy; src: url(ADDRESS) } body { font-family: Spy }',
  'body { background: url(ADDRESS) }',
  'body { background: URL( "ADDRESS" ) }',
  'body { background: \\75rl(ADDRESS) }',
  'body { background: image-set("ADDRESS" 1x) }',
  'body { background: -webkit-image-set(url(ADDRESS) 1x) }',
  'body { background: -webkit-cross-fade(url(ADDRESS), url(ADDRESS), 50%) }',
  'body { --spy: url(ADDRESS); background: var(--spy) }',
  'body { --spy: \\75rl(ADDRESS); background: var(--spy) }',
  'body { --red: red; background: url(ADDRESS) var(--red) }',
  'body { --red: red; background: url(ADDRESS) var(--red); background-color: red }',
  `body { --spy: 'url("data:image/' url(ADDRESS) '")'; content: var(--spy); background: url(ADDRESS) }`,
  '@property --spy { syntax: "<image>"; inherits: true; initial-value: url(ADDRESS) } body { background: var(--spy) }',
  '@function --spy() { result: url(ADDRESS) } body { background: --spy() }',
  '@media all { @supports (color: red) { body { & #root { background: url(ADDRESS) } } } }',
  '@keyframes spy { from { background: url(ADDRESS) } to { background: url(ADDRESS) } } body { animation: spy 9s }',
  'body::before { content: url(ADDRESS) } body { cursor: url(ADDRESS), auto }',
  'body { filter: url(ADDRESS#a); mask: url(ADDRESS); list-style: url(ADDRESS); border-image: url(ADDRESS) 1 }',
  `body { background: url("data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg'><image href='ADDRESS'/></svg>") }`,
  '/* url("data:image/ */ body { background: url(ADDRESS) } /* ") */',
  'input { background: url(ADDRESS) } input[value^="s"] { background: url(ADDRESS) }',
]

const HARMLESS = `
  /* a theme; with "signs */
  :root { --accent: #ff0000; --line: 2px solid rgb(0, 128, 0) }
  :root:root:root { color-scheme: dark }
  #root { border: var(--line); border-left: 0; outline: var(--line); opacity: 0.5 }
  @media (min-width: 10px) { #root { & { letter-spacing: 3px } } }
  @keyframes glow { from { color: var(--accent); opacity: 0.9 } }
  body { background: url("data:image/png;base64,iVBORw0KGgo=") rgb(1, 2, 3) }
`

test('a window wears a foreign theme from its first picture on, but nobody hears of it', async () => {
  const theme = (css: string): ActiveThemePayload => ({
    id: 'foreign',
    css,
    colorScheme: 'light',
    persisted: true,
  })
  const { page, close } = await openBuiltPage('settings', {
    'connection.listTabs': { activeConnectionId: null, connections: [] },
    'themes.getActive': theme(HARMLESS),
  })
  onTestFinished(close)
  await page.waitForSelector('.settings-window')
  const looks = await page.evaluate(() => {
    const { borderTop, borderLeftWidth, outlineWidth, opacity, letterSpacing } = getComputedStyle(
      document.getElementById('root')!,
    )
    const { backgroundImage, backgroundColor } = getComputedStyle(document.body)
    const glow = document.getElementById('brd-ui-theme')!.textContent.match(/@keyframes[^}]+/)?.[0]
    return {
      scheme: [
        document.documentElement.dataset.theme,
        getComputedStyle(document.documentElement).colorScheme,
      ],
      root: { borderTop, borderLeftWidth, outlineWidth, opacity, letterSpacing },
      body: [backgroundImage.slice(0, 20), backgroundColor],
      keepsKeyframe: glow?.includes('opacity: 0.9'),
    }
  })
  expect(looks).toEqual({
    scheme: ['light', 'light'],
    root: {
      borderTop: '2px solid rgb(0, 128, 0)',
      borderLeftWidth: '0px',
      outlineWidth: '2px',
      opacity: '0.5',
      letterSpacing: '3px',
    },
    body: ['url("data:image/png;', 'rgb(1, 2, 3)'],
    keepsKeyframe: true,
  })

  const asked: string[] = []
  page.on('request', (request) => request.url().startsWith(STRANGER) && asked.push(request.url()))
  for (const [index, css] of LOADS.entries()) {
    const payload = theme(`${css.replaceAll('ADDRESS', `${STRANGER}/${index}`)}\n#root { opacity: 0.25 }`)
    const opacity = await page.evaluate(async (payload) => {
      window.mainProcess.emit('themes.activeChanged', payload)
      // What a picture needs is asked for when it is drawn.
      await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
      return getComputedStyle(document.getElementById('root')!).opacity
    }, payload)
    expect({ css, opacity }).toEqual({ css, opacity: '0.25' })
  }
  expect(asked).toEqual([])
})
