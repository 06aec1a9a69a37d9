import { afterAll, vi } from 'vitest'

// A dialog or a language may still be loading when its test is over.
afterAll(() => vi.dynamicImportSettled())

// Test files run side by side in one process. Their pages would hear each other.
const file = crypto.randomUUID()
globalThis.BroadcastChannel = class extends BroadcastChannel {
  constructor(name: string) {
    super(`${name} ${file}`)
  }
}

// Their pages have no workers: each picture is shown as it is.
vi.mock('../pictures/ready-picture.ts', () => ({
  readyPicture: async ({ address }: { address: string }) => ({ url: address, bytes: 1 }),
}))

// Tests with a page have all subjects in its store, and read German unless they choose another language.
if ('document' in globalThis) {
  const { openClientStore } = await import('../store/client-store.ts')
  const { SUBJECTS } = await import('../subjects.ts')
  const { showLanguage } = await import('../i18n/language.ts')
  openClientStore(SUBJECTS)
  await showLanguage('de')
}
