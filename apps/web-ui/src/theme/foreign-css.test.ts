import type { ActiveThemePayload } from '@brondal/shared/theme/records.ts'
import { expect, onTestFinished, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

/** They see what people type. */
const SPIES = [
  'input[value$="s"] { opacity: 0.25 }',
  ':root:has(INPUT[ VALUE *= s i ]) input { opacity: 0.25 }',
  ':root:has([\\76 alue]) { & input { opacity: 0.25 } }',
  '@media all { @scope ([*|value]) { :scope { opacity: 0.25 } } }',
  '@layer spy { body { color: red; & input:not([value=""], a) { opacity: 0.25 } } }',
]

const HARMLESS = `
  /* a theme; with "signs and a value */
  :root { --accent: #ff0000; --line: 2px solid rgb(0, 128, 0) }
  :root:root:root { color-scheme: dark }
  #root { border: var(--line); border-left: 0; outline: var(--line); opacity: 0.5 }
  @media (min-width: 10px) { #root { & { letter-spacing: 3px } } }
  @keyframes glow { from { color: var(--accent); opacity: 0.9 } }
  body { background: url("data:image/png;base64,iVBORw0KGgo=") rgb(1, 2, 3) }
`

test('a window wears a foreign theme from its first picture on, but shows it nothing of what people type', async () => {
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

  const opacityOfField = (css: string) =>
    page.evaluate((payload) => {
      window.mainProcess.emit('themes.activeChanged', payload)
      const field = document.body.appendChild(document.createElement('input'))
      field.setAttribute('value', 'pass')
      const { opacity } = getComputedStyle(field)
      field.remove()
      return opacity
    }, theme(css))
  for (const css of SPIES) expect({ css, opacity: await opacityOfField(css) }).toEqual({ css, opacity: '1' })
  expect(await opacityOfField(`${SPIES.join('\n')} input { opacity: 0.5 }`)).toBe('0.5')
})
