/*
 * Feeds made-up facts about an install to the pure decision function, so that no real folder,
 * owner or package manager is involved. Each case starts from the same harmless facts and
 * overrides a few of them.
 */
import { expect, test } from 'vitest'
import { decideLinuxInstallElevation, type LinuxInstallFacts } from './elevation.ts'

/**
 * The home folder has a different real path, so that an install can be found to be under home by
 * either one: /opt/brondal2 that really is /data/ada/brondal2 needs no elevation.
 */
const ada: Omit<LinuxInstallFacts, 'installRoot' | 'installRootRealpath'> = {
  homeDir: '/home/ada',
  homeDirRealpath: '/data/ada',
  writable: true,
  ownedByRoot: false,
  ownedByCurrentUser: true,
  packageOwned: false,
  pkexecAvailable: true,
}
const foreign = { writable: false, ownedByRoot: true, ownedByCurrentUser: false }

// /home/adam and /optional begin with the same letters as /home/ada and /opt but are other
// folders, so they must not match.
test.each([
  { root: '/home/ada/brondal2', elevation: 'no', reason: 'writable' },
  { root: '/home/ada/brondal2', facts: foreign, elevation: 'yes', reason: 'not-writable' },
  { root: '/home/adam/brondal2', facts: foreign, elevation: 'yes, repairs', reason: 'not-writable' },
  { root: '/opt/brondal2', real: '/data/ada/brondal2', elevation: 'no', reason: 'writable' },
  { root: '/opt/brondal2', elevation: 'if wanted, repairs', reason: 'repair-ownership' },
  {
    root: '/opt/brondal2',
    facts: { pkexecAvailable: false },
    elevation: 'no, repairs',
    reason: 'repair-unavailable',
  },
  { root: '/opt/brondal2', facts: foreign, elevation: 'yes, repairs', reason: 'not-writable' },
  { root: '/optional/brondal2', elevation: 'no', reason: 'writable' },
  {
    root: '/srv/brondal2',
    facts: { packageOwned: true },
    elevation: 'if wanted, repairs',
    reason: 'repair-ownership',
  },
])('$root with $facts: elevation $elevation', ({ root, real = root, facts, elevation, reason }) => {
  const decision = decideLinuxInstallElevation({
    ...ada,
    ...facts,
    installRoot: root,
    installRootRealpath: real,
  })
  const { needsElevation, elevationOptional, fixOwnership } = decision
  // Folds three flags into one phrase to keep the table short: needed, optional and repairing
  // reads "if wanted, repairs".
  const needed = needsElevation ? (elevationOptional ? 'if wanted' : 'yes') : 'no'
  expect(needed + (fixOwnership ? ', repairs' : '')).toBe(elevation)
  expect(decision.reason).toBe(reason)
})
