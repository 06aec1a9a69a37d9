import { expect, test, vi } from 'vitest'
import { communityUrl, hasCommunity } from './community-url.ts'

// As in a client that was packed for nobody.
vi.mock('node:fs', () => ({ readFileSync: () => '\n' }))

test('a client without a community trusts no address that another program could answer at', () => {
  vi.stubEnv('BRONDAL_COMMUNITY_URL', '')
  expect([hasCommunity(), new URL(communityUrl()).hostname]).toEqual([
    false,
    expect.stringMatching(/\.invalid$/),
  ])
})
