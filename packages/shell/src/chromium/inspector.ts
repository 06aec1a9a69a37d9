import type { Page } from './page.ts'
import { commandBrowser } from './running.ts'

type Target = { targetId?: string }

/** Opens the page inspector in a window of its own, or closes the one that is open. */
export async function toggleInspector(page: Page): Promise<void> {
  const { targetInfo } = await page.command<{ targetInfo: Target }>('Target.getTargetInfo')
  const { targetId } = targetInfo
  const inspector = await commandBrowser<Target>('Target.getDevToolsTarget', { targetId })
  if (inspector.targetId) await commandBrowser('Target.closeTarget', inspector)
  else await commandBrowser('Target.openDevTools', { targetId })
}
