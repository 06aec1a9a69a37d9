import type { TabRegistry } from './registry.ts'

/** The computer has slept: each tab sees at once whether its server is still there. */
export async function handleSystemResume({ tabs }: TabRegistry): Promise<void> {
  await Promise.allSettled(tabs.values().map(({ session }) => session.service.handleSystemResume()))
}
