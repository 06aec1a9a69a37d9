import type { ActiveThemePayload } from '@brondal/shared/theme/records.ts'
import { create } from 'zustand'
import { brondalInvoke, brondalOn, isServed } from '../bridge/brondal.ts'
import { removeSpies } from './harmless-css.ts'

type WornTheme = Pick<ActiveThemePayload, 'id' | 'name' | 'colorScheme'>
const BUILT_IN: WornTheme = { id: '' }
const ELEMENT_ID = 'brd-ui-theme'

/** What this window wears. Without an id, it is the built-in look. */
export const useActiveUiTheme = create(() => BUILT_IN)

/**
 * Dresses the window in the theme that people have chosen, now and whenever they choose another. Resolves when it wears
 * the first one: nobody is to see the other look before.
 */
export async function bootstrapUiThemeIntegration(): Promise<void> {
  if (!isServed('themes.getActive')) return
  let isOutdated = false
  brondalOn('themes.activeChanged', (theme) => {
    isOutdated = true
    wear(theme)
  })
  try {
    const theme = await brondalInvoke('themes.getActive')
    if (!isOutdated) wear(theme)
  } catch (error) {
    console.warn('[theme] not loaded', error)
  }
}

function wear({ css, id, name, colorScheme }: ActiveThemePayload): void {
  applyActiveUiThemeCss(css)
  useActiveUiTheme.setState({ id, name, colorScheme }, true)
}

function applyActiveUiThemeCss(css: string): void {
  if (!css.trim() && !document.getElementById(ELEMENT_ID)) return
  dressIn(css, ensureThemeElement())
}

/** Whatever window it stands in. */
export function dressIn(css: string, element: HTMLStyleElement): void {
  element.textContent = css
  removeSpies(element.sheet!, css)
}

/** Holds what the theme says. It stands behind the stylesheets of every view, also of those that are still to come. */
export function ensureThemeElement(): HTMLStyleElement {
  const known = document.getElementById(ELEMENT_ID) as HTMLStyleElement | null
  if (known) return known
  const element = document.documentElement.appendChild(document.createElement('style'))
  element.id = ELEMENT_ID
  return element
}
